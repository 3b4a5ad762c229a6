/*
 * Runs the patient view panel in a browser against a small fake clinic. The fake reads and writes
 * the `stored` variable, which is built anew before each test; a test changes it directly to play
 * a colleague, or replaces single calls to make them fail, wait or lose their answer. Most tests
 * start with `open`, which renders the panel beside a second reader of the same advice, waits for
 * the medicine and presses the second tab. They then check what is on the screen and, where it
 * matters, what has ended up in `stored`.
 */
import { useState } from "react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type Locator, page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Advice } from "../../../../data/records/chart.ts";
import type { MarkShape, MediaItem } from "../../../../data/records/media.ts";
import type { PatientView, PatientViewImage } from "../../../../data/records/portal.ts";
import type { Id } from "../../../../data/records/session.ts";
import { ApiNetworkError } from "../../../../data/requests/api-fetch.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { countVisible } from "../../../../data/tables/patient-view-counts.ts";
import { reloadScreen } from "../../../workspace/reads/use-read.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { useChart } from "../chart-context.tsx";
import { renderInChart } from "../chart-fixture.tsx";
import { PatientViewPanel } from "./PatientViewPanel.tsx";

/**
 * By default a visible photo of the gallery. Any other `albumId` gives it the title "Series".
 * `src` is empty, so tests that compare pictures or open them set their own.
 */
const photo = (id: string, albumId = "media", visible = true): PatientViewImage => ({
  ...{ id, albumId, visible, src: "", caption: `Photo ${id}`, captionAr: "" },
  ...{ albumTitle: albumId === "media" ? "Gallery" : "Series", albumTitleAr: "" },
});

/**
 * Its start, 22:00 UTC on 1 June, is chosen near midnight: the view-only test expects 02/06/2025,
 * the day in the clinic's zone. The instructions exist in Arabic only, and English readers are
 * expected to see them too.
 */
const medicine = {
  ...{ id: "r1", drugName: "Amoxicillin", drugNameAr: "", strength: "500 mg", form: "capsule", doseQty: "1" },
  ...{
    frequency: "TID",
    frequencyText: "",
    prn: false,
    timing: "after_meals",
    route: "PO",
    duration: "5 days",
  },
  ...{
    instructionsAr: "مع الماء",
    instructionsEn: "",
    since: "2025-06-01T22:00:00.000Z",
    status: "active",
    visible: true,
  },
} satisfies PatientView["sections"]["regimens"][number];

/** What the clinic has. */
let stored: { sections: PatientView["sections"]; canEdit: boolean; partial: PatientView["partialSections"] };

// The tests change `stored` in place, so advice and lists are made anew each time. `medicine` is
// the same object throughout: a test that needs another one should put in a copy and not change
// it.
beforeEach(() => {
  const advice = [
    { id: "a1", title: "Ice", titleAr: "", body: "Ten minutes", bodyAr: "عشر دقائق", visible: true },
  ];
  const sections = { upcoming: [], plan: null, advice, regimens: [medicine], gallery: [], reports: [] };
  stored = { sections, canEdit: true, partial: [] };
});

// Some tests replace timers or the date. Without this, a later test would wait on a clock that
// nobody moves.
afterEach(() => void vi.useRealTimers());

/**
 * Makes the chart's record out of the entry in the view, so that both come from one source.
 * `visible` turns into `shareToPatient`, and the fields that the view lacks get fixed values.
 */
function adviceRecord(id: Id): Advice {
  const found = stored.sections.advice.find((one) => one.id === id);
  if (!found) throw staffFailure("/advice", 404);
  const { visible: shareToPatient, ...texts } = found;
  return { ...texts, shareToPatient, patientId: "p1", kind: "routine", sortOrder: 1, archivedAt: null };
}

const db = {
  // Answers with a deep copy. What a test changes in `stored` afterwards reaches the panel only
  // with its next read, as with a real clinic, and an answer that is held back stays old.
  getPatientView: async () =>
    structuredClone({
      canEdit: stored.canEdit,
      partial: stored.partial.length > 0,
      partialSections: stored.partial,
      counts: countVisible(stored.sections),
      sections: stored.sections,
    }),
  getAdvice: async () => stored.sections.advice.map(({ id }) => adviceRecord(id)),
  // Changes just the fields that were sent, which lets a test see whether a colleague's text
  // survives. An unknown id gives null and not an error, and `visible` is touched only when
  // `shareToPatient` was sent.
  patchAdvice: async (id, { shareToPatient, ...texts }) => {
    const found = stored.sections.advice.find((one) => one.id === id);
    if (!found) return null;
    Object.assign(found, texts, shareToPatient === undefined ? {} : { visible: shareToPatient });
    return adviceRecord(id);
  },
  addAdvice: async (_patientId, { clientRef = "", title = "", titleAr = "", body = "", bodyAr = "" }) => {
    // The sender's reference serves as the id, and a second call with the same one adds nothing. A
    // panel that took a new reference for its second try would therefore leave two entries.
    if (!stored.sections.advice.some(({ id }) => id === clientRef)) {
      stored.sections.advice.push({ id: clientRef, title, titleAr, body, bodyAr, visible: true });
    }
    return adviceRecord(clientRef);
  },
} satisfies Partial<ClinicData>;

/** Another card of the chart, which shows the same advice. */
const SharedAdvice = () => (
  <output aria-label="shared">
    {useChart().records.advice.value?.filter(({ shareToPatient }) => shareToPatient).length}
  </output>
);

/**
 * Takes the panel out of the page and puts it back, while everything around it stays mounted. What
 * is still there after two presses was kept outside the panel.
 */
function Closable() {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <button type="button" onClick={() => setOpen(!isOpen)}>
        close
      </button>
      {isOpen && <PatientViewPanel patientId="p1" />}
    </>
  );
}

/**
 * Renders the panel and goes to its second tab. It waits for "Amoxicillin" first, so a test whose
 * view can't be read has to render the panel itself.
 */
async function open(given: Given = {}) {
  const panel = (
    <>
      <Closable />
      <SharedAdvice />
    </>
  );
  // Calls given by the test replace those of the fake one by one; the others go on working on
  // `stored`.
  const view = await renderInChart(panel, { ...given, db: { ...db, ...given.db } });
  await expect
    .element(view.container.querySelector<HTMLElement>("[data-patient-view]"))
    .toMatchTextContent(/Amoxicillin/);
  // A tab that is marked as disabled can still be pressed.
  (page.getByRole("tab").nth(1).element() as HTMLElement).click();
  return view;
}

/**
 * Finds the section by its heading at the moment of the call. It returns an element and not a
 * locator, so the section has to be on the page already.
 */
const section = (name: string) =>
  page.getByRole("heading", { name }).element().closest("section") as HTMLElement;
const within = (name: string) => page.elementLocator(section(name));
/**
 * The exact name keeps the "close" of `Closable` apart from the "Close" of a photo that is opened
 * large.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
const advice = "Your dentist’s advice";

test("hiding the only advice empties the section, for the patient and for the chart's other cards", async () => {
  // Only the timeouts stand still. The signs for "Saved" would otherwise go by themselves, perhaps
  // before they are counted.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { container } = await open();
  await within(advice).getByRole("button", { name: "Hide" }).click();
  await expect.element(section(advice)).toMatchTextContent("The patient sees nothing in this section yet.");
  await expect.element(section(advice)).toMatchTextContent("Hidden from the patient (1)");
  // The button that was pressed is gone. Somebody who works by keyboard goes on in the same section.
  await expect.element(page.getByRole("heading", { name: advice })).toHaveFocus();
  await expect.element(within(advice).getByText("Saved").first()).toBeVisible();
  // The number falls to 0, and the change of -1 stands beside it.
  expect(container.querySelector("[data-pv-count=advice]")?.textContent).toBe("0 advice-1");
  await expect.element(page.getByLabelText("shared")).toMatchTextContent("0");
  // The signs go by themselves, although nothing else on the screen changes.
  const signs = () => container.querySelectorAll("[data-saved-tick]").length;
  // Hiding the advice leaves two signs, which go one after the other: one is left after four
  // seconds and none after eight.
  expect(signs()).toBe(2);
  vi.advanceTimersByTime(4_000);
  await expect.poll(signs).toBe(1);
  vi.advanceTimersByTime(4_000);
  await expect.poll(signs).toBe(0);
});

// From the most telling answer to the least: a message in the reader's language, then an error
// word, then the bare status. A request that failed on the network asks for a look at the
// connection instead.
test.each([
  ["en", staffFailure("/x", 403, { messageAr: "للطبيب فقط", messageEn: "Dentists only" }), "Dentists only"],
  ["ar", staffFailure("/x", 403, { messageAr: "للطبيب فقط", messageEn: "Dentists only" }), "للطبيب فقط"],
  ["en", staffFailure("/x", 403, { error: "forbidden" }), "Not saved — forbidden"],
  ["en", staffFailure("/x", 500), "Not saved (500)"],
  ["en", new ApiNetworkError("/x", true, null), "Not saved — check the connection and try again."],
] as const)(
  "in %s, the failure %s is told at the item, which stays as it is",
  async (lang, failure, told) => {
    await open({
      lang,
      db: {
        patchRegimen: async () => {
          throw failure;
        },
      },
    });
    // The advice has a button of this name too. The last one belongs to the medicine, whose change
    // is the one that fails.
    await page
      .getByRole("button", { name: lang === "ar" ? "إخفاء" : "Hide" })
      .last()
      .click();
    await expect.element(page.getByRole("alert")).toMatchTextContent(told);
    await expect
      .element(page.getByRole("listitem").filter({ has: page.getByRole("alert") }))
      .toMatchTextContent("Amoxicillin");
  },
);

// Both calls carry out the change and then throw. The panel can't tell this from the error alone;
// it has to show what the clinic really has, without an alert.
test("when only the answer got lost, what was hidden or moved shows as that and not as refused", async () => {
  const [first, second] = [photo("1"), photo("2")];
  stored.sections.gallery = [first, second];
  const reorderMedia = async () => {
    stored.sections.gallery = [second, first];
    throw new ApiNetworkError("/reorder", false, null);
  };
  const patchAdvice: typeof db.patchAdvice = async (...given) => {
    await db.patchAdvice(...given);
    throw new ApiNetworkError("/advice", false, null);
  };
  await open({ db: { patchAdvice, reorderMedia } });
  await within(advice).getByRole("button", { name: "Hide" }).click();
  await expect.element(section(advice)).toMatchTextContent("Hidden from the patient (1)");
  await expect.element(page.getByLabelText("shared")).toMatchTextContent("0");
  // The first "Down" belongs to photo 1. The stored order is then 2, 1, although the call has
  // failed.
  await button("Down").first().click();
  await expect.poll(() => section("My photos").textContent).toMatch(/Photo 2.*Photo 1/);
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
});

// The first try adds the advice and loses the answer, so the panel reports a failure while the
// entry already exists. The text has to outlast the closed panel, and the second try has to end in
// the same entry.
test("new advice survives a lost answer and a closed panel, and is added once", async () => {
  let isAnswered = false;
  const addAdvice: typeof db.addAdvice = async (...given) => {
    const made = await db.addAdvice(...given);
    if (!isAnswered) throw new ApiNetworkError("/advice", false, null);
    return made;
  };
  await open({ db: { addAdvice }, lang: "ar" });
  await button("+ أضف إرشادًا").click();
  await page.getByLabelText("النص").fill("لا تمضغ عليه");
  await button("حفظ").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("لم يُحفظ التغيير");

  // The first press closes the panel, the second opens it again.
  await button("close").click();
  await button("close").click();
  await expect.element(page.getByLabelText("النص")).toHaveValue("لا تمضغ عليه");
  isAnswered = true;
  await button("حفظ").click();
  await expect.element(page.getByLabelText("النص")).not.toBeInTheDocument();
  // The first entry is the one from the setup. Comparing the rest with a list of one also proves
  // that nothing was added twice, and the English fields stay empty because the text was typed in
  // Arabic.
  expect(stored.sections.advice.slice(1)).toMatchObject([{ title: "", body: "", bodyAr: "لا تمضغ عليه" }]);
});

test("a text that a colleague has changed meanwhile stays, beside the one that was edited here", async () => {
  await open();
  await button("Edit text").click();
  await page.getByLabelText("Title").fill("Cold");
  // Changed behind the panel's back, without a new read: it still holds "Ten minutes" when it
  // saves. Had it sent both fields, the colleague's body would be overwritten.
  Object.assign(stored.sections.advice[0] ?? {}, { body: "Five minutes" });
  await button("Save").click();
  await expect.element(section(advice)).toMatchTextContent("ColdFive minutes");
  expect(stored.sections.advice[0]).toMatchObject({
    title: "Cold",
    body: "Five minutes",
    bodyAr: "عشر دقائق",
  });
});

test("advice that a colleague has removed goes, and it is told that it can't be hidden", async () => {
  await open();
  // The panel still shows the advice, so its button can be pressed. The patch finds nothing and
  // answers null, which has to be told as a refusal.
  stored.sections.advice = [];
  await within(advice).getByRole("button", { name: "Hide" }).click();
  await expect.element(page.getByText("Not saved — this is no longer there.")).toBeVisible();
  await expect.element(section(advice)).toMatchTextContent("The patient sees nothing in this section yet.");
});

// The gallery holds 1, a hidden 2 and 3; photo 4 belongs to the series.
test("photos are moved within their album, and not while only some of them are known", async () => {
  stored.sections.gallery = [photo("1"), photo("2", "media", false), photo("3"), photo("4", "series")];
  const orders: unknown[] = [];
  // Notes what was sent and then stores a fixed order, so the test checks the request and the new
  // display separately.
  const reorderMedia = async (...order: unknown[]) => {
    orders.push(order);
    stored.sections.gallery = ["2", "1", "3", "4"].map(
      (id) => stored.sections.gallery.find((one) => one.id === id) as PatientViewImage,
    );
    return { ok: true } as const;
  };
  const { container } = await open({ db: { reorderMedia } });
  const shown = () =>
    [...container.querySelectorAll("[data-pv-image]")].map((one) => one.getAttribute("data-pv-image"));
  const downOf = (id: string) =>
    page
      .elementLocator(container.querySelector(`[data-pv-image="${id}"]`) as Element)
      .getByRole("button", { name: "Down" });
  // Photo 4 comes after it in the list but belongs to another album, so 3 is the last of its own.
  await expect.element(downOf("3")).toBeDisabled();
  await downOf("1").click();
  await expect.poll(shown).toEqual(["2", "1", "3", "4"]);
  // The order that is sent names the whole album, the hidden photo 2 included, and leaves out
  // photo 4 of the series.
  expect(orders).toEqual([["p1", ["2", "1", "3"]]]);

  // With part of the gallery unread, an order made from the known photos would be incomplete. So
  // moving is barred, even for a photo that could be moved before.
  stored.partial = ["gallery"];
  reloadScreen();
  await expect
    .element(page.getByText(/could not be read — what you see here is incomplete: photos/))
    .toBeVisible();
  await expect.element(downOf("1")).toBeDisabled();
});

test("a photo that is moved stays under the finger and keeps the focus, unless somebody has gone on elsewhere", async () => {
  // As wide as the panel on a phone.
  await page.viewport(350, 800);
  stored.sections.gallery = [..."ABCDEFGHIJKL"].map((id) => photo(id));
  // Each reorder waits until the test calls `answer`, which leaves time to measure or to move the
  // focus while the request is under way.
  let answer = () => {};
  const reorderMedia = async (_patientId: Id, ids: Id[]) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    stored.sections.gallery = ids.map((id) => photo(id));
    return { ok: true } as const;
  };
  const { container } = await open({ db: { reorderMedia }, lang: "ar" });
  // Looked up once and used for all the moves. The row has to remain the same element: one that
  // was replaced would be out of the page, and `place` would no longer find it.
  const row = container.querySelector("[data-pv-image=D]") as HTMLElement;
  const earlier = row.querySelector("[data-pv-action=move-up]") as HTMLElement;
  const place = () => row.parentElement && [...row.parentElement.children].indexOf(row);
  // Where the button is on the screen, in whole pixels, so that fractions don't count as a move.
  const at = () => {
    const { left, top } = earlier.getBoundingClientRect();
    return [left, top].map(Math.round);
  };
  // Measures after the press but before the answer, then compares once the row is in its new
  // place. At the top the button is marked by `ariaDisabled`, and the last move checks that it
  // still has the focus there.
  const move = async (to: number) => {
    await userEvent.click(earlier);
    const before = at();
    answer();
    await expect.poll(place).toBe(to);
    await expect
      .poll(() => [row.textContent, earlier.ariaDisabled])
      .toEqual([expect.stringMatching("تم الحفظ"), String(to === 0)]);
    expect(at()).toEqual(before);
  };
  // D starts at index 3, behind A, B and C. The three moves take it to 2, 1 and 0.
  await move(2);
  expect(document.activeElement).toBe(earlier);

  // The focus goes elsewhere while the request is under way. When the answer comes, the photo
  // moves but must not take the focus back.
  await userEvent.click(earlier);
  const other = button("close");
  (other.element() as HTMLElement).focus();
  answer();
  await expect.poll(place).toBe(1);
  await expect.element(other).toHaveFocus();

  await move(0);
  expect(document.activeElement).toBe(earlier);
});

test("a photo opened large has its marks and the day on which it was added, and one that the patient sees in the series can be hidden on a hidden photo", async () => {
  // The same picture for both photos would make them one photo to the panel. The `#other` that is
  // added for photo 2 keeps them apart.
  const src = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
  const shape: MarkShape = { kind: "ellipse", color: "ok", w: 0.01, cx: 0.5, cy: 0.5, rx: 0.2, ry: 0.2 };
  let mark = { id: "k", mediaId: "1", shape, sharedToPatient: true, createdAt: "2025-03-09T08:00:00Z" };
  stored.sections.gallery = [
    { ...photo("1", "media", false), src },
    { ...photo("2", "series"), src: `${src}#other`, annotations: [shape] },
  ];
  // Replaces the mark instead of changing it. `getMediaAnnotations` reads the variable at each
  // call, so a later read gets the new state.
  const setMediaAnnotationShared = async (_id: Id, sharedToPatient: boolean) => {
    mark = { ...mark, sharedToPatient };
    return mark;
  };
  // 22:30 UTC on 8 March is expected as 09/03/2025: the day is the clinic's, not that of UTC.
  const getMedia = async () => [{ id: "1", createdAt: "2025-03-08T22:30:00Z" } as MediaItem];
  await open({ db: { getMedia, getMediaAnnotations: async () => [mark], setMediaAnnotationShared } });
  const drawn = () => document.querySelectorAll("[data-lb-wrapper] svg ellipse").length;
  await page.getByRole("button", { name: "Open: Photo 2" }).click();
  await expect.poll(drawn).toBeGreaterThan(0);
  await button("Close").click();
  await page.getByRole("button", { name: "Open: Photo 1" }).click();
  await button("Marks · 1 Image added 09/03/2025").click();
  // Photo 1 is hidden. A mark that is already shared can still be withdrawn, but then it can't be
  // shared again.
  await button("Shared").click();
  await expect.element(button("Share to portal")).toBeDisabled();
  expect(mark.sharedToPatient).toBe(false);

  // Now the patient sees this very photo in the series.
  stored.sections.gallery.push({ ...photo("3", "series"), src });
  // Photo 3 has the same `src` as photo 1 and is visible in the series. After the new read the
  // mark can be shared again, although photo 1 itself is still hidden.
  reloadScreen();
  await expect.element(button("Share to portal")).toBeEnabled();
});

// Photos 1 and 3 are the same picture in two albums. Hiding one of them gives a pointer to the
// other album, and only hiding both counts as hidden, as one photo and not as two.
test("a photo that is hidden in one album counts as hidden only when the patient sees it in no other", async () => {
  const src = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";
  stored.sections.gallery = [
    { ...photo("1"), src },
    { ...photo("2"), src: `${src}#other` },
    { ...photo("3", "series"), src },
  ];
  // Both calls of the fake end here: one gets the new state as a field, the other as a plain
  // value.
  const setShared = (id: Id, visible: boolean) => {
    const image = stored.sections.gallery.find((one) => one.id === id);
    return Object.assign(image as PatientViewImage, { visible });
  };
  await open({
    db: {
      updateMedia: async (id, { sharedToPatient = false }) => setShared(id, sharedToPatient) as never,
      setImageShared: async (id, visible) => setShared(id, visible) as never,
    },
  });
  const item = (id: string) => document.querySelector(`[data-pv-image="${id}"]`) as HTMLElement;
  // Looks for the button anew at each press, because hiding and showing are different actions on
  // the same item.
  const press = (id: string, action: string) =>
    userEvent.click(item(id).querySelector(`[data-pv-action=${action}]`) as Element);
  const photos = section("My photos");
  await press("1", "Hide");
  await expect.element(item("1")).toMatchTextContent("The patient sees it in the series. Hide it there.");
  expect(photos.textContent).not.toContain("Hidden from the patient");
  await press("3", "Hide");
  await expect.element(photos).toMatchTextContent("Hidden from the patient: 1");
  expect(photos.textContent).not.toContain("Hide it there");
  await press("1", "Show");
  await expect.element(item("3")).toMatchTextContent("The patient sees it in the gallery. Hide it there.");
});

// Holds back two answers: the second read of the view and the change of the medicine. The advice
// is hidden and shown again while both are still on their way.
test("of several changes at once each has its own turn, and a late old answer brings nothing back", async () => {
  const late = Promise.withResolvers<void>();
  let reads = 0;
  const getPatientView = async () => {
    // The answer is taken before the wait, so it holds the state in which the advice was hidden.
    // The read after "Show" isn't held and comes first.
    const answer = await db.getPatientView();
    // The read after the first change comes last.
    if (++reads === 2) await late.promise;
    return answer;
  };
  const slow = Promise.withResolvers<void>();
  const patchRegimen = async () => {
    await slow.promise;
    throw staffFailure("/regimens", 500);
  };
  await open({ db: { getPatientView, patchRegimen } });
  const [hideAdvice, hideMedicine] = [within(advice), within("My medicines")].map((at) =>
    at.getByRole("button", { name: "Hide" }),
  );
  await hideMedicine?.click();
  await hideAdvice?.click();
  // The advice can be used again although the medicine's change is still pending, and the
  // medicine's button stays locked.
  await expect.element(within(advice).getByRole("button", { name: "Show" })).toBeEnabled();
  await expect.element(hideMedicine as Locator).toBeDisabled();
  await within(advice).getByRole("button", { name: "Show" }).click();
  await expect.element(section(advice)).toMatchTextContent("Ten minutes");
  // Now the old answer arrives, after a newer one. If the panel took it, "Ten minutes" would
  // disappear from what the patient sees.
  late.resolve();
  slow.resolve();
  await expect.element(within("My medicines").getByRole("alert")).toMatchTextContent("Not saved (500)");
  await expect.element(section(advice)).toMatchTextContent("Ten minutes");
});

// The role is the same in both cases and just the view's `canEdit` differs. The second case shows
// that a receptionist's seat stays view-only even when the view would allow changes.
test.each([
  ["a receptionist", false],
  ["the owner, looking at the app as a receptionist,", true],
])("%s may only look, learns why, and sees the file as the patient does", async (_who, canEdit) => {
  stored.canEdit = canEdit;
  await open({ session: { role: "receptionist" } });
  await expect.element(page.getByRole("tab", { name: "Edit" })).toBeDisabled();
  await expect.element(page.getByRole("alert")).toMatchTextContent("This seat is view-only");
  await expect
    .element(page.getByRole("listitem").last())
    .toMatchTextContent(
      "Amoxicillin 500 mg1 capsule · three times daily · after meals · for 5 days · started 02/06/2025, duration overمع الماء",
    );
  await expect.element(page.getByRole("button", { name: "Hide" })).not.toBeInTheDocument();
});

test("what became of a request or a visit is said in the words that its patient reads", async () => {
  // Only the date is replaced; the timers run on, so waiting for the page still works.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse("2025-03-09T06:30:00Z") });
  const request = { dateKey: "2025-03-09", status: "requested", title: "Cleaning", titleAr: "" } as const;
  // The two requests are a minute apart, on either side of the set time: the one for 9:30 has run
  // out and the one for 9:31 still waits. The third tells who canceled by its `kind`.
  stored.sections.upcoming = [
    { ...request, id: "missed", time: "9:30" },
    { ...request, id: "waits", time: "9:31" },
    { ...request, id: "canceled", time: "10:00", status: "canceled", kind: "called_off" },
  ];
  await open();
  const statuses = [...section("My visits").querySelectorAll("[data-status]")].map((one) => one.textContent);
  expect(statuses).toEqual([
    "The clinic didn’t answer in time",
    "Awaiting approval",
    "Canceled by the clinic",
  ]);
});

test("a view that can't be read is never an empty one", async () => {
  let isThere = false;
  const getPatientView = async () => {
    if (!isThere) throw staffFailure("/patient-view", 500);
    return db.getPatientView();
  };
  await renderInChart(<PatientViewPanel patientId="p1" />, { db: { getPatientView } });
  await expect.element(page.getByRole("alert")).toMatchTextContent("Could not load the patient view.");
  // Before the retry, neither section may claim that the patient sees nothing: a failed read says
  // nothing about what is stored.
  expect(page.getByText("The patient sees nothing").elements()).toEqual([]);
  isThere = true;
  await button("Retry").click();
  await expect.element(page.getByText("Ten minutes")).toBeVisible();
});
