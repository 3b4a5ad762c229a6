/*
 * Runs the progress series in a browser against a small clinic kept in memory, which stores order,
 * labels and sharing as they are changed. `openSeries` renders the panel and waits for its first
 * row; tests then press buttons by stage and name and compare the screen with what the clinic
 * holds. To delay, lose or refuse an answer, a test replaces single clinic methods, and the
 * replacement may still call the stored one. The clinic doesn't tell the page about changes made
 * behind its back: that takes `notifyMediaChanged` or another read.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { MediaItem, ProgressImage } from "../../../../../data/records/media.ts";
import type { Id } from "../../../../../data/records/session.ts";
import { staffFailure } from "../../../../../data/requests/request-errors.ts";
import type { Given } from "../../../../workspace/staff-fixture.tsx";
import { renderInChart } from "../../chart-fixture.tsx";
import { notifyMediaChanged } from "../media-changed.ts";
import { ProgressSeriesPanel } from "./ProgressSeriesPanel.tsx";

/**
 * The id is also the stage label, so tests can name a photo by one word, and `photo("")` is one
 * that nobody has named. `given` comes last and wins.
 */
const photo = (id: Id, given: Partial<ProgressImage> = {}): ProgressImage => ({
  id,
  albumId: "first",
  r2Url: "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==",
  capturedOn: "2024-03-05",
  stageLabel: id,
  stageLabelAr: "",
  caption: "",
  captionAr: "",
  sortOrder: 0,
  sharedToPatient: false,
  ...given,
});

const album = (id: Id) => ({ id, patientId: "p1", title: "", titleAr: "" });

/** A clinic that keeps what is changed. Photos that the order doesn't name stay where they are, as on the platform. */
async function openSeries(photos: ProgressImage[], { db, ...given }: Given = {}) {
  // Replaced, not altered in place, on each change. Answers that the page already holds therefore
  // stay as they were when given.
  let stored = photos.map((one, index) => ({ ...one, sortOrder: index + 1 }));
  // Gives null for an id that isn't stored.
  const change = (id: Id, changes: Partial<ProgressImage>) => {
    stored = stored.map((one) => (one.id === id ? { ...one, ...changes } : one));
    return stored.find((one) => one.id === id) ?? null;
  };
  const clinic = {
    // An empty gallery is a known one, so by default a photo that isn't shared reads "Hidden from
    // patient".
    getMedia: async (): Promise<MediaItem[]> => [],
    getProgressAlbums: async () => [album("first"), album("second")],
    // Comes in reverse, so the rows stand right only if the page sorts by `sortOrder`. The photo
    // of the second album is there to show up if the wrong album is read.
    getProgressImages: async (albumId: Id) => (albumId === "first" ? stored.toReversed() : [photo("other")]),
    updateProgressImage: vi.fn(async (id: Id, changes: Partial<ProgressImage> = {}) => change(id, changes)),
    setImageShared: async (id: Id, sharedToPatient: boolean) => change(id, { sharedToPatient }),
    reorderProgressImages: vi.fn(async (_albumId: Id, ids: Id[]) => {
      // Collects the places of the named photos in stored order, then deals them out in the order
      // of `ids`. With A1 B2 C3 D4 and the ids C, B, A the places are 1, 2, 3: C gets 1, B 2, A 3,
      // and D keeps 4. This needs `stored` to be sorted, which the last step restores.
      const places = stored.filter(({ id }) => ids.includes(id)).map(({ sortOrder }) => sortOrder);
      for (const [index, id] of ids.entries()) change(id, { sortOrder: places[index] ?? 0 });
      stored = stored.toSorted((one, other) => one.sortOrder - other.sortOrder);
      return { ok: true as const };
    }),
    removeProgressImage: async (id: Id) => {
      stored = stored.filter((one) => one.id !== id);
    },
  };
  // A test's `db` comes last and replaces the methods above, yet the returned `clinic` keeps the
  // stored ones. A replacement can so call `clinic`, but only after `openSeries` has returned, not
  // during the first load.
  await renderInChart(<ProgressSeriesPanel patientId="p1" />, { ...given, db: { ...clinic, ...db } });
  // Needs at least one photo that can be read. Tests of a failed first read render the panel
  // themselves.
  await expect.element(rows().first()).toBeVisible();
  return {
    ...clinic,
    /** As a colleague does. */
    add: (one: ProgressImage) => {
      // Goes behind the last photo and isn't announced to the page.
      stored = [...stored, { ...one, sortOrder: (stored.at(-1)?.sortOrder ?? 0) + 1 }];
    },
    // The order in the clinic, while `shown` gives the one on the screen.
    order: () => stored.map(({ id }) => id).join(" "),
  };
}

const rows = () => page.getByRole("listitem");
/**
 * Finds a row by the stage it shows now, so after a rename it takes the new label. The exact match
 * keeps "A" from also finding "After".
 */
const row = (stage: string) => rows().filter({ has: page.getByText(stage, { exact: true }) });
/**
 * Reads the page at once and doesn't wait, so a change that is still to come needs `expect.poll`.
 */
const shown = () =>
  rows()
    .elements()
    .map((one) => one.getAttribute("data-series-row"))
    .join(" ");
const press = (stage: string, button: string) =>
  row(stage).getByRole("button", { name: button, exact: true }).click();

test("the photos of the first album stand in their order, each with its stage and day", async () => {
  await openSeries([photo("Before", { stageLabelAr: "قبل" }), photo("", { caption: "Broken bracket" })]);
  // The parts of a row follow each other without spaces: place, stage, day and badge.
  await expect.element(rows().first()).toMatchTextContent("1Before5 Mar 2024Hidden from patient");
  await expect.element(rows().last()).toMatchTextContent("2Untitled stage5 Mar 2024Broken bracket");
  await expect.element(rows().first().getByRole("button", { name: "Move earlier" })).toBeDisabled();
  await expect.element(rows().last().getByRole("button", { name: "Move later" })).toBeDisabled();
});

test("photos that are moved quickly end in the order that was seen last", async () => {
  // One resolver for each request, so the test decides when each is answered.
  const answers: (() => void)[] = [];
  const sent: Id[][] = [];
  const clinic = await openSeries([photo("A"), photo("B"), photo("C")], {
    db: {
      reorderProgressImages: async (albumId, ids) => {
        sent.push(ids);
        // Waits before the clinic stores anything, so until the answer the clinic still has the
        // old order.
        await new Promise<void>((answer) => answers.push(answer));
        return clinic.reorderProgressImages(albumId, ids);
      },
    },
  });
  await press("C", "Move earlier");
  await expect.poll(shown).toBe("A C B");
  // Both presses fall while the first request is open: A C B becomes C A B, then C B A. They must
  // go out together as one second request, as `sent` shows at the end.
  await press("C", "Move earlier");
  await press("B", "Move earlier");
  await expect.poll(shown).toBe("C B A");
  // The page doesn't know D yet, so neither request names it. It must still be kept, and appear
  // once the last answer is in.
  clinic.add(photo("D"));
  answers[0]?.();
  await expect.poll(() => answers.length).toBe(2);
  // By now the clinic holds A C B D. The screen must not jump back to that while the second
  // request is open.
  expect(shown()).toBe("C B A");
  answers[1]?.();
  await expect.poll(shown).toBe("C B A D");
  expect(clinic.order()).toBe("C B A D");
  expect(sent).toEqual([
    ["A", "C", "B"],
    ["C", "B", "A"],
  ]);
});

test("a photo that is moved keeps the focus and its place on the screen, and its number is told", async () => {
  // Twelve photos make the page long enough to scroll.
  await openSeries([..."ABCDEFGHIJKL"].map((id) => photo(id)));
  // Kept as an element, not a locator. The comparison below then also fails if the button is made
  // anew during the move.
  const earlier = row("C").getByRole("button", { name: "Move earlier" }).element() as HTMLElement;
  const top = () => Math.round(earlier.getBoundingClientRect().top);
  document.documentElement.scrollTop = 200;
  // Measured after scrolling, in the window and not in the page, so it stays equal only if the
  // scroll position follows the row.
  const before = top();
  earlier.focus({ preventScroll: true });
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByText("C is now number 2")).toBeInTheDocument();
  expect([document.activeElement, top()]).toEqual([earlier, before]);
  // The first press makes C number 1, and the second has nowhere left to go. The button for moving
  // earlier has then served its purpose, so the focus need only stay somewhere in the row.
  await userEvent.keyboard("{Enter}{Enter}");
  await expect.element(page.getByText("C is now number 1")).toBeInTheDocument();
  expect(row("C").element().contains(document.activeElement)).toBe(true);
});

test("after a lost answer a move counts if the clinic has made it, and later ones are sent", async () => {
  // Set anew by each request, so a call fails the latest one.
  let lose = () => {};
  const clinic = await openSeries([photo("A"), photo("B"), photo("C")], {
    db: {
      reorderProgressImages: async (...given) => {
        // Stores the order first and fails afterwards: the move has been made, but the page only
        // gets a 502.
        await clinic.reorderProgressImages(...given);
        await new Promise((_, fail) => {
          lose = () => fail(staffFailure("/albums/first/reorder", 502));
        });
        return { ok: true };
      },
    },
  });
  await press("C", "Move earlier");
  await press("C", "Move earlier");
  // The second move waits for the first answer, so the clinic knows one step only.
  expect(clinic.order()).toBe("A C B");
  lose();
  // The first failure lets the second move out. Once this order is stored, `lose` can fail that
  // request in turn.
  await expect.poll(clinic.order).toBe("C A B");
  lose();
  await expect.poll(() => row("C").getByText("1").query()).not.toBeNull();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test("a move that the clinic refuses is taken back and told", async () => {
  // A 400 is a clear refusal and nothing is stored, unlike the lost answer above, so the row must
  // go back.
  await openSeries([photo("A"), photo("B")], {
    db: { reorderProgressImages: () => Promise.reject(staffFailure("/albums/first/reorder", 400)) },
  });
  await press("B", "Move earlier");
  await expect.element(page.getByRole("alert")).toMatchTextContent("Not saved");
  expect(shown()).toBe("A B");
});

test("the label is written in the reader's language, and the other language keeps its own", async () => {
  const { updateProgressImage } = await openSeries([photo("Before", { stageLabelAr: "قبل" })], {
    lang: "ar",
  });
  await press("قبل", "تعديل");
  // The spaces must be gone in what is sent, and `stageLabel` must not be sent at all.
  await page.getByRole("textbox").fill("  قبل التقويم ");
  await userEvent.keyboard("{Enter}");
  await expect.element(row("قبل التقويم")).toBeVisible();
  expect(updateProgressImage.mock.calls).toEqual([["Before", { stageLabelAr: "قبل التقويم" }]]);
});

test("a label that is typed is saved when somebody goes on to the next photo", async () => {
  const { updateProgressImage } = await openSeries([photo("Before"), photo("After")]);
  await press("Before", "Edit");
  await page.getByRole("textbox").fill("Braces on");
  // No Enter is pressed: opening the other label has to save this one and leave a single text box.
  await press("After", "Edit");
  await expect.element(row("Braces on")).toBeVisible();
  await expect.element(page.getByRole("textbox")).toHaveValue("After");
  expect(updateProgressImage.mock.calls).toEqual([["Before", { stageLabel: "Braces on" }]]);
});

test("a label for a photo that a colleague has taken out isn't called saved, and goes with the photo", async () => {
  // The photo goes just before the label arrives, and the answer is null instead of an error. The
  // page must not take that for a success.
  const clinic = await openSeries([photo("Before"), photo("After")], {
    db: { updateProgressImage: (id) => clinic.removeProgressImage(id).then(() => null) },
  });
  await press("Before", "Edit");
  await page.getByRole("textbox").fill("Braces on");
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("alert")).toMatchTextContent("Not saved — this is no longer there.");
  await expect.poll(shown).toBe("After");
  // `dispatchEvent` gives false when a listener prevents the default. True means that no unsaved
  // label holds the page back any more.
  expect(dispatchEvent(new Event("beforeunload", { cancelable: true }))).toBe(true);
});

test("a label that wasn't saved stays in its field, and closing the field says so", async () => {
  // Refuses each time, so closing the field can't save the label either, and the row keeps its old
  // name.
  const refuse = vi.fn(() => Promise.reject(staffFailure("/progress-images/Before", 400)));
  await openSeries([photo("Before")], { db: { updateProgressImage: refuse } });
  await press("Before", "Edit");
  await page.getByRole("textbox").fill("After");
  await userEvent.keyboard("{Enter}");
  await expect.element(rows().getByRole("alert")).toMatchTextContent("Not saved yet");
  await expect.element(page.getByRole("textbox")).toHaveValue("After");
  await page.getByRole("button", { name: "Hide message" }).click();
  await page.getByRole("button", { name: "Close: Before" }).click();
  await expect.element(page.getByRole("status")).toMatchTextContent("Change not saved");
  await expect.element(row("Before")).toBeVisible();
});

test("a photo says whether the patient sees it, and its button what it changes", async () => {
  // The four ways in which series and gallery can agree or differ.
  const photos = [
    { id: "A", inSeries: false, inGallery: false },
    { id: "B", inSeries: true, inGallery: false },
    { id: "C", inSeries: false, inGallery: true },
    { id: "D", inSeries: true, inGallery: true },
  ];
  // The panel pairs a photo with its file by address. All photos share one picture, so the id is
  // added as a fragment; without it, each would count as shown in the gallery.
  const address = (id: Id) => `${photo(id).r2Url}#${id}`;
  const files = photos.map(({ id, inGallery }) => ({
    thumbnailUrl: address(id),
    sharedToPatient: inGallery,
  }));
  await openSeries(
    photos.map(({ id, inSeries }) => photo(id, { r2Url: address(id), sharedToPatient: inSeries })),
    { db: { getMedia: async () => files as MediaItem[] } },
  );
  // Picks the badge, the hint and the button out of a row in the order in which they stand. C
  // gives "Shown to patient, Hide it there, Show in series".
  const words = /(Shown to|Hidden from) patient|Hide it there|(Show|Hide) (to|from|in) (patient|series)/g;
  const told = () =>
    rows()
      .elements()
      .map((one) => one.textContent.match(words)?.join(", "));
  const hidden = "Hidden from patient, Show to patient";
  const shownHere = "Shown to patient, Hide from patient";
  const shownInGallery = "Shown to patient, Hide it there, Show in series";
  const shownInBoth = "Shown to patient, Hide it there, Hide from series";
  await expect.poll(told).toEqual([hidden, shownHere, shownInGallery, shownInBoth]);

  await press("A", "Show to patient");
  await press("B", "Hide from patient");
  await press("C", "Show in series");
  await press("D", "Hide from series");
  // Each press changes the series only. D still reads "Shown to patient" after it is hidden here,
  // because the gallery shows it.
  await expect.poll(told).toEqual([shownHere, hidden, shownInBoth, shownInGallery]);
});

test("while nobody knows what the gallery shows, no photo is called hidden", async () => {
  // Takes the resolver of the read, which stays open until the test calls it.
  let answer = (_files: MediaItem[]) => {};
  const getMedia = () => new Promise<MediaItem[]>((resolve) => (answer = resolve));
  await openSeries([photo("A")], { db: { getMedia } });
  await expect.element(row("A")).not.toMatchTextContent("Hidden from patient");
  answer([]);
  await expect.element(row("A")).toMatchTextContent("Hidden from patient");
});

test("whoever may not show photos to the patient reads why", async () => {
  const words = { messageAr: "فقط الطبيب يمكنه ذلك.", messageEn: "Only a dentist can do that." };
  // The 403 carries words in both languages, and the alert must show those of the reader's. The
  // badge must stay as it was.
  await openSeries([photo("Before")], {
    lang: "ar",
    db: { setImageShared: () => Promise.reject(staffFailure("/progress-images/Before", 403, words)) },
  });
  await press("Before", "أظهِر للمريض");
  await expect.element(page.getByRole("alert")).toMatchTextContent(words.messageAr);
  await expect.element(row("Before")).toMatchTextContent("مخفية عن المريض");
});

test("a photo is taken out only after a question, and one that is added elsewhere shows at once", async () => {
  // While this is false the removal fails before the clinic is touched, so A is still stored.
  let isReachable = false;
  const clinic = await openSeries([photo("A"), photo("B")], {
    db: {
      removeProgressImage: async (id) => {
        if (!isReachable) throw staffFailure("/progress-images/A", 502);
        return clinic.removeProgressImage(id);
      },
    },
  });
  await press("A", "Remove");
  await expect.element(page.getByRole("button", { name: "Keep" })).toHaveFocus();
  await press("A", "Keep");
  // The first press opens the question and the second answers it, as both buttons are called
  // "Remove".
  await press("A", "Remove");
  await press("A", "Remove");
  await expect
    .element(page.getByRole("alert"))
    .toMatchTextContent("The clinic hasn’t confirmed the deletion");
  isReachable = true;
  // The question still stands after the failure, so one press is enough now.
  await press("A", "Remove");
  await expect.poll(shown).toBe("B");
  // Nothing on the screen changes until the notice on the next line makes the page read again.
  clinic.add(photo("C"));
  notifyMediaChanged("p1");
  await expect.poll(shown).toBe("B C");
});

test("a series that can't be read is not called empty, and one that is outdated can't be moved", async () => {
  // Only the albums can fail here; the photos themselves could be read throughout.
  let isReachable = false;
  const getProgressAlbums = async () => {
    if (!isReachable) throw staffFailure("/patients/p1/albums", 500);
    return [album("first")];
  };
  const given = { db: { getProgressAlbums, getProgressImages: async () => [photo("A"), photo("B")] } };
  await renderInChart(<ProgressSeriesPanel patientId="p1" />, given);
  await expect.element(page.getByText("This list could not be loaded")).toBeVisible();
  isReachable = true;
  await page.getByRole("button", { name: "Try again" }).click();
  await expect.element(row("A").getByRole("button", { name: "Move later" })).toBeEnabled();
  // The read after this fails with A and B already loaded. They stay on the screen, but can't be
  // moved in an order that may be old.
  isReachable = false;
  notifyMediaChanged("p1");
  await expect.element(page.getByRole("alert")).toMatchTextContent("The latest changes couldn’t be loaded");
  await expect.element(row("A").getByRole("button", { name: "Move later" })).toBeDisabled();
});
