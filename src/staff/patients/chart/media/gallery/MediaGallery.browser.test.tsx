/*
 * Runs the gallery in a real browser against a small clinic that lives in two maps. `openGallery`
 * builds that clinic, opens the album and hands back what a test steers it with. A change to a
 * file stays open in `sent` until the test answers it, so a test can look at what happens while a
 * write is under way, or let it fail. What the gallery reads comes from `stored`, so a test plays
 * a colleague by changing that map and letting the gallery read again.
 */
import { useState } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { MediaItem } from "../../../../../data/records/media.ts";
import { scriptFetch, status } from "../../../../../data/requests/fetch-fixture.ts";
import { formatBytes } from "../../../../../data/tables/sizes.ts";
import { Layer } from "../../../../../kit/layers/Layer.tsx";
import "../../../../../shell/boot/global.css";
import { reloadScreen } from "../../../../workspace/reads/use-read.ts";
import { StaffContextProvider, useStaff } from "../../../../workspace/staff-context.tsx";
import { renderInChart } from "../../chart-fixture.tsx";
import { MediaGallery } from "./MediaGallery.tsx";

// Every card calls it when it renders.
vi.mock(import("../../../../../data/tables/sizes.ts"), { spy: true });

/**
 * An inline picture needs no server, so a card fails to load its picture only where a test gives
 * it another address.
 */
const PIXEL = "data:image/svg+xml,<svg xmlns='http://www.w3.org/2000/svg' width='8' height='8'/>";

const photo = (id: string, more: Partial<MediaItem> = {}): MediaItem => ({
  id,
  patientId: "p1",
  type: "image",
  lane: "general",
  status: "ready",
  bytes: 1024,
  key: `clinic/${id}.jpg`,
  contentType: "image/jpeg",
  caption: "",
  captionAr: "",
  thumbnailUrl: PIXEL,
  posterUrl: null,
  videoMode: null,
  segments: null,
  sharedToPatient: false,
  createdAt: "2025-03-08T22:30:00Z",
  ...more,
});

/**
 * The clinic below gives this one mark for whichever file is asked about, hence “Marks · 1” in the
 * large view.
 */
const mark = {
  id: "m1",
  shape: { kind: "arrow", color: "danger", w: 0.006, from: [0.1, 0.1], to: [0.2, 0.2] },
  sharedToPatient: false,
};

/** Stays mounted when it is closed, as in the chart. */
function Album() {
  const [isOpen, setOpen] = useState(false);
  const staff = useStaff();
  const [lang, setLang] = useState(staff.lang);
  // The new object inherits everything from the real context and differs in `lang` alone. The
  // words in `t` therefore stay in the first language, while texts chosen by `lang` change.
  return (
    <StaffContextProvider value={Object.assign(Object.create(staff), { lang })}>
      <button type="button" onClick={() => setOpen(true)}>
        Album
      </button>
      <button type="button" onClick={() => setLang("ar")}>
        عربي
      </button>
      <Layer kind="dialog" aria-label="Files" hidden={!isOpen} onClose={() => setOpen(false)}>
        <MediaGallery patientId="p1" uploads={null} uploadedIds={[]} />
      </Layer>
    </StaffContextProvider>
  );
}

/**
 * A clinic that has these files, and some of them in the series, where the patient sees them or not. Each change waits until
 * the test answers it.
 */
async function openGallery(files: MediaItem[], inSeries: Record<string, boolean> = {}, given: object = {}) {
  // A map keeps its order when a known id is set again, so a changed file keeps its place in the
  // album.
  const stored = new Map(files.map((file) => [file.id, file]));
  const series = new Map(Object.entries(inSeries));
  const sent: { changes: Partial<MediaItem>; answer: (error?: Error) => void }[] = [];
  const db = {
    getMedia: async () => [...stored.values()],
    getMediaAnnotations: async () => [mark],
    // A photo with `false` is in the series but hidden there: `{ c: false, e: true }` gives c and
    // e as promoted and only e as shown.
    getProgressSeriesStatus: async () => ({
      promotedMediaIds: [...series.keys()],
      shownMediaIds: [...series.keys()].filter((id) => series.get(id)),
    }),
    addProgressSeriesImage: async (id: string) => {
      // The series changes a frame later, not within the press itself.
      await new Promise(requestAnimationFrame);
      series.set(id, false);
    },
    updateMedia: (id: string, changes: Partial<MediaItem>) => {
      const { promise, resolve, reject } = Promise.withResolvers<MediaItem>();
      const answer = (error?: Error) => {
        if (error) return reject(error);
        // The change is merged when it is answered, not when it is sent. Until then `stored` holds
        // the old text, and after an error it goes on holding it.
        const changed = { ...photo(id), ...stored.get(id), ...changes };
        stored.set(id, changed);
        resolve(changed);
      };
      sent.push({ changes, answer });
      return promise;
    },
    removeMedia: async (id: string) => {
      stored.delete(id);
      return { ok: true };
    },
    ...given,
  };
  await renderInChart(<Album />, { db: db as never });
  await page.getByRole("button", { name: "Album" }).click();
  // A locator is looked up anew at each use, so `caption` means the first card's field at that
  // moment. It goes by the English placeholder and finds nothing once the album is in Arabic.
  const caption = page.getByPlaceholder("Add a caption…").first();
  await expect.element(caption).toBeVisible();
  const captions = () => sent.map(({ changes }) => changes.caption);
  return { stored, sent, captions, caption };
}

test("of a caption that is typed fast the last text is written last, and shows", async () => {
  const { stored, sent, captions, caption } = await openGallery([photo("a")]);
  await userEvent.click(caption);
  await userEvent.keyboard("abc");
  // The write of “a” is still open, so “ab” and “abc” wait. Only the newest of those that wait is
  // sent, and “ab” never is.
  expect(captions()).toEqual(["a"]);
  sent[0]?.answer();
  await expect.poll(captions).toEqual(["a", "abc"]);
  // Both the letter and leaving the field ask for “abcd” while “abc” is still open, and that makes
  // one more write, not two.
  await userEvent.keyboard("d{Enter}");
  // Enter moves the focus to the element around the field. On the body, somebody at the keyboard
  // would have lost their place.
  expect(document.activeElement).not.toBe(document.body);
  sent[1]?.answer();
  await expect.poll(captions).toEqual(["a", "abc", "abcd"]);
  await expect.element(caption).toHaveValue("abcd");
  sent[2]?.answer();
  await expect.poll(() => stored.get("a")?.caption).toBe("abcd");

  // A colleague has another text for it now.
  stored.set("a", photo("a", { caption: "Before" }));
  // The field must have let go of the typed text after the last answer, or “abcd” would still
  // cover the colleague's caption.
  reloadScreen();
  await expect.element(caption).toHaveValue("Before");
});

test("a caption that was not saved stays, says so, and is sent again", async () => {
  const { sent, captions, caption } = await openGallery([photo("a", { caption: "Old" })]);
  await caption.fill("New");
  // Typing has sent “New” once, and leaving the field queues it a second time. The failure of the
  // first write lets the second go out.
  await userEvent.keyboard("{Enter}");
  sent[0]?.answer(new Error("/api/staff/media/a → 500"));
  await expect.poll(captions).toEqual(["New", "New"]);
  // The field has been left by now, so this failure also brings up a notice, besides the line
  // under the field.
  sent[1]?.answer(new Error("/api/staff/media/a → 500"));
  await expect.element(page.getByText("The clinic hasn’t confirmed this.")).toBeVisible();
  await expect.element(caption).toHaveValue("New");
  await page.getByRole("button", { name: "Try again" }).click();
  sent[2]?.answer();
  await expect.element(page.getByText("Not saved yet.")).not.toBeInTheDocument();
  await expect.element(caption).toHaveValue("New");
});

test("an emptied caption is saved when the album is closed with the Escape key", async () => {
  const { sent, captions, caption } = await openGallery([photo("a", { caption: "Old" })]);
  await caption.fill("");
  // An emptied field isn't saved while the focus is in it, because another text may follow.
  // Leaving it sends the empty text.
  expect(sent).toEqual([]);
  await userEvent.keyboard("{Escape}");
  await expect.poll(captions).toEqual([""]);
  sent[0]?.answer();
});

test("a caption that is sent again after a change of language stays in its own", async () => {
  const { sent, caption } = await openGallery([photo("a", { caption: "Old", captionAr: "قديم" })]);
  await caption.fill("New");
  sent[0]?.answer(new Error("/api/staff/media/a → 500"));
  await expect.element(page.getByText("Not saved yet.")).toBeVisible();
  // Closing the album leaves the field, and that sends the unsaved text a second time.
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => sent.length).toBe(2);
  sent[1]?.answer(new Error("/api/staff/media/a → 500"));
  await page.getByRole("button", { name: "عربي" }).click();
  await page.getByRole("button", { name: "Album" }).click();
  await page.getByRole("button", { name: "أعد المحاولة" }).click();
  await expect.poll(() => sent.length).toBe(3);
  // The draft remembers the language in which it was begun. Taken from the present language, the
  // English text would have gone into `captionAr`.
  expect(sent[2]?.changes).toEqual({ caption: "New" });
  sent[2]?.answer();
  // With the draft saved and gone, the field shows the record's caption in the reader's language.
  await expect.element(page.getByPlaceholder("أضف وصفاً…")).toHaveValue("قديم");
});

test("while somebody types a caption, the other cards don't render", async () => {
  const { sent, caption } = await openGallery(Array.from({ length: 40 }, (_, n) => photo(`${n}`)));
  // Forgets the calls of the first rendering, so that only those caused by typing and saving are
  // counted.
  vi.mocked(formatBytes).mockClear();
  await userEvent.click(caption);
  await userEvent.keyboard("a{Enter}");
  sent[0]?.answer();
  await expect.poll(() => sent.length).toBe(2);
  sent[1]?.answer();
  // The button bears the new caption only when the card has rendered with it, so the count below
  // includes that rendering.
  await expect.element(page.getByRole("button", { name: "a — view" })).toBeVisible();
  // The one card, and the line with the sum.
  expect(vi.mocked(formatBytes).mock.calls.length).toBeLessThan(20);
});

test("a picture that didn't load is asked for again", async () => {
  await openGallery([photo("a", { thumbnailUrl: "/api/staff/media/a/file" })]);
  performance.clearResourceTimings();
  await page.getByRole("button", { name: "Retry" }).click();
  // The browser's own list of loaded resources shows the address that was requested, so no fake
  // server is needed.
  const asked = () => performance.getEntriesByType("resource").map(({ name }) => new URL(name).search);
  await expect.poll(asked).toContain("?retry=1");
});

test("a gloved finger hits what it means on a card", async () => {
  const { caption } = await openGallery([photo("a")]);
  // The album moves while it opens.
  await Promise.all(document.getAnimations().map(({ finished }) => finished));
  const button = (name: string) => page.getByRole("button", { name });
  for (const control of [caption, button("Share to portal"), button("Add to progress series")]) {
    const element = control.element();
    // `elementFromPoint` counts from the edge of the window and finds nothing outside it, so the
    // control has to be in view first.
    element.scrollIntoView({ block: "center" });
    const { left, top, width, height } = element.getBoundingClientRect();
    const hit = (by: number) => document.elementFromPoint(left + width / 2, top + height / 2 + by);
    // A target 44 pixels high reaches 22 to each side of its centre. Both points, 21 away, must
    // hit the control itself and not a neighbour or something that lies over it.
    expect([hit(-21), hit(21)]).toEqual([element, element]);
  }
});

test("every file says on which of the clinic's days it was added, and so does the large view of a picture", async () => {
  const xRay = photo("b", { lane: "diagnostic", createdAt: "2024-03-08T12:00:00Z" });
  const film = photo("c", { type: "video", lane: null, createdAt: "2024-02-01T12:00:00Z" });
  const report = photo("d", { type: "pdf", lane: null, createdAt: "2023-12-31T21:30:00Z" });
  await openGallery([photo("a"), xRay, film, report]);
  const days = [...document.querySelectorAll("[data-media-card] time")].map((day) => day.textContent);
  // The clinic's clock is ahead of UTC: 22:30 on 8 March is already the 9th there, and 21:30 on 31
  // December falls in the new year. The two files from noon keep their date.
  expect(days).toEqual(["09/03/2025", "08/03/2024", "01/02/2024", "01/01/2024"]);
  // Two cards hold pictures, and in the order of the page the second is the X-ray.
  await page
    .getByRole("button", { name: "Diagnostic image — view" })
    .or(page.getByRole("button", { name: "Image — view" }))
    .nth(1)
    .click();
  await expect.element(page.getByText("Image added 08/03/2024")).toBeVisible();
});

test("a file is removed only after a question, and the work goes on in the gallery", async () => {
  const { stored } = await openGallery([photo("a"), photo("b")]);
  await page.getByRole("button", { name: "Remove" }).first().click();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect.element(page.getByRole("button", { name: "Remove" }).first()).toHaveFocus();
  expect(stored.size).toBe(2);
  await page.getByRole("button", { name: "Remove" }).first().click();
  await page.getByRole("button", { name: "Yes, delete" }).click();
  // Without `first()` the locator must match exactly one button, so this waits until a single card
  // is left.
  await expect.element(page.getByRole("button", { name: "Remove" })).toBeVisible();
  expect([...stored.keys()]).toEqual(["b"]);
  // The button that had the focus went with its card, so the gallery has to take the focus over.
  expect(document.activeElement).not.toBe(document.body);
});

test("a file is removed after the caption that is being written, and without those that wait", async () => {
  const { stored, sent, captions, caption } = await openGallery([photo("a")]);
  await userEvent.click(caption);
  await userEvent.keyboard("abc");
  await page.getByRole("button", { name: "Remove" }).click();
  await page.getByRole("button", { name: "Yes, delete" }).click();
  // The removal is confirmed, but it waits for the open write of “a”. If it went first, the late
  // answer would put the file back into `stored`.
  expect(stored.size).toBe(1);
  sent[0]?.answer();
  await expect.element(page.getByText("Nothing is stored here yet.")).toBeVisible();
  // “abc” was still waiting when the file was removed, and it is dropped.
  expect(captions()).toEqual(["a"]);
});

test("somebody who adds a picture to the series by keyboard goes on at its card", async () => {
  await openGallery([photo("a"), photo("b")]);
  (page.getByRole("button", { name: "Add to progress series" }).last().element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  // The pressed button is gone once the photo is in the series, so the focus passes to the words
  // that replace it.
  await expect.element(page.getByText("In series")).toHaveFocus();
});

test("a card says whether the patient sees the photo, and where it can be hidden", async () => {
  const shown = { sharedToPatient: true };
  const { sent } = await openGallery(
    [photo("a", shown), photo("b"), photo("c", shown), photo("d"), photo("e", shown), photo("f")],
    { c: false, d: false, e: true, f: true },
  );
  const words = /Shared|Share to portal|Unshare|Hide from gallery|Hide it there/g;
  // The words on each card in their order, or null for a card that has none of them.
  const told = () =>
    [...document.querySelectorAll("[data-media-card]")].map((card) => card.textContent.match(words));
  // The six files go through the cases in pairs, shared and not shared: a and b outside the
  // series, c and d hidden in it, e and f shown in it.
  const outsideSeries = [["Shared", "Unshare"], ["Share to portal"]];
  const hiddenInSeries = [["Shared", "Unshare"], null];
  const inSeriesOnly = ["Shared", "Hide it there"];
  await expect
    .poll(told)
    .toEqual([...outsideSeries, ...hiddenInSeries, [...inSeriesOnly, "Hide from gallery"], inSeriesOnly]);

  await page.getByRole("button", { name: "Hide from gallery" }).click();
  sent[0]?.answer();
  // Only e had that button. Its own sharing is over, but the series still shows it, so its card
  // now reads like that of f.
  await expect.poll(told).toEqual([...outsideSeries, ...hiddenInSeries, inSeriesOnly, inSeriesOnly]);
});

test("while the album can't tell which photos are in the series, it says so and offers to add none", async () => {
  // Only the first read fails. The one after “Try again” gets the answer below.
  const getProgressSeriesStatus = vi.fn().mockRejectedValueOnce(new Error("/progress-images → 500"));
  getProgressSeriesStatus.mockResolvedValue({ promotedMediaIds: ["a"], shownMediaIds: ["a"] });
  await openGallery([photo("a")], {}, { getProgressSeriesStatus });
  await expect.element(page.getByRole("alert")).toBeVisible();
  expect(page.getByRole("button", { name: "Add to progress series" }).elements()).toEqual([]);
  await page.getByRole("alert").getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("Shared")).toBeVisible();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

test.each([true, false])(
  "marks on a photo of the series can be shown to the patient if they see the photo there: %s",
  async (isSeen) => {
    // The photo itself isn't shared, so whether the patient sees it depends on the series alone.
    await openGallery([photo("a")], { a: isSeen });
    await expect.element(page.getByText("In series", { exact: true })).toBeVisible();
    await page.getByRole("button", { name: "Image — view" }).click();
    await page.getByRole("button", { name: "Marks · 1" }).click();
    const show = page.getByRole("button", { name: "Share to portal" });
    await expect.poll(() => (show.element() as HTMLButtonElement).disabled).toBe(!isSeen);
  },
);

test("a document that can't be opened says so and can be opened again, unless a colleague has removed it", async () => {
  // The first request is answered with 503, a failure that may pass, and later ones with 404, a
  // file that is gone.
  scriptFetch(({ before }) => status(before === 0 ? 503 : 404));
  onTestFinished(() => void vi.unstubAllGlobals());
  const scan = { type: "diagnostic", lane: null, contentType: "application/dicom" } as const;
  const { stored } = await openGallery([photo("a", { ...scan, thumbnailUrl: "/api/staff/media/a/file" })]);
  const open = page.getByRole("button", { name: "Open", exact: true });
  await open.click();
  await expect.element(page.getByText("Could not open the report — try again.")).toBeVisible();
  await expect.element(open).toBeEnabled();
  // The failed opening makes the gallery read its files again, and the card goes because the
  // clinic no longer lists the file.
  stored.delete("a");
  await open.click();
  await expect.element(page.getByText("This file is no longer there.")).toBeVisible();
  await expect.element(open).not.toBeInTheDocument();
});
