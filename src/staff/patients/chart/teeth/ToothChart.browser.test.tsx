/*
 * Drives the tooth chart in a real browser against a clinic held in memory, and checks both what
 * people see and what is sent. `openChart` draws the chart over that clinic and returns `puts`, a
 * log of the writes as text, beside ways to read the stored records, to change them behind the
 * chart's back and to fold the section. A tooth's button carries its status, condition and note in
 * its name, so most tests wait for the new name before they compare `puts`: a plain `expect` looks
 * once and doesn't wait.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { WHOLE } from "../../../../kit/in-view-fixture.ts";
import { showContrastTheme } from "../../../../shell/boot/contrast-theme-fixture.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { ChartProvider } from "../chart-context.tsx";
import { PATIENT, renderInChart } from "../chart-fixture.tsx";
import { ToothChart } from "./ToothChart.tsx";

/**
 * The arguments of one write. The second is the tooth, by which an `answer` decides whom to
 * refuse.
 */
type Put = Parameters<ClinicData["putTooth"]>;

/**
 * `fields` comes last and so wins over the defaults. The clinic below also starts from this record
 * when it is sent a change for a tooth that it doesn't have.
 */
const mark = (tooth: string, fields: Partial<ToothRecord> = {}): ToothRecord => ({
  tooth,
  status: "watch",
  condition: null,
  procedureStatus: null,
  surfaces: [],
  note: "",
  updatedAt: "2025-03-08T22:30:00Z",
  recordedAt: "2025-03-08T22:30:00Z",
  updatedBy: "me",
  history: [],
  ...fields,
});

/** A clinic that keeps what is charted, and notes of two people. `answer` may hold an answer back, or refuse. */
async function openChart(marks: ToothRecord[], given: Given & { answer?: (put: Put) => unknown } = {}) {
  // What is left in `rest` may still contain `db`, but the merged one is passed after it. In that,
  // `given.db` is spread last, so a test's own `getTeeth` takes the place of the one in memory.
  const { answer, ...rest } = given;
  let teeth = marks;
  const puts: string[] = [];
  const db: Partial<ClinicData> = {
    getTeeth: async () => teeth,
    async putTooth(...put) {
      // `seen` is taken out here, so that the log holds just the fields that change, such as `16
      // {"note":"new"}`.
      const [, tooth, { seen, ...changes }] = put;
      // Logged before the answer, so writes that are held back or refused count as well.
      puts.push(`${tooth} ${JSON.stringify(changes)}`);
      await answer?.(put);
      // Looked up after the wait, so a write that was held back is joined to what is stored by
      // then. If `answer` throws, this is not reached and the store stays as it was.
      const before = teeth.find((other) => other.tooth === tooth) ?? mark(tooth);
      // The stored note counts as seen if the writer lists it or sends the same text. If the store
      // has "penicillin first" and the writer sends "deep" without having seen that, both are kept
      // as "deep\npenicillin first". When `seen` is missing, a note that is sent replaces the old
      // one, and a change without a note keeps it.
      const isSeen = !seen || [...(seen.note ?? []), changes.note].includes(before.note);
      const note = isSeen ? (changes.note ?? before.note) : `${changes.note}\n${before.note}`;
      const record = { ...before, ...changes, note } as ToothRecord;
      // The old record is dropped by identity, and the new one goes to the end. For a new tooth
      // nothing is dropped. Tests that compare `teeth()` as a list depend on this order.
      teeth = [...teeth.filter((other) => other !== before), record];
      return record;
    },
    ...given.db,
  };
  // Folded, the provider stands without the chart in it, so the chart's own state is gone. What
  // shows again after `unfold` must have been kept outside it.
  const section = (isOpen: boolean) => (
    <ChartProvider patientId="p1">{isOpen && <ToothChart />}</ChartProvider>
  );
  const view = await renderInChart(<ToothChart />, { ...rest, db });
  // Swaps the stored records without a word to the chart and without an entry in `puts`, as when a
  // colleague writes on another device.
  const writeElsewhere = (changed: ToothRecord[]) => {
    teeth = changed;
  };
  const fold = () => view.show(section(false));
  const unfold = () => view.show(section(true));
  return { puts, teeth: () => teeth, writeElsewhere, fold, unfold };
}

/**
 * A string matches part of a name, so "Tooth 16" finds the button whatever its status and note
 * are.
 */
const button = (name: string | RegExp) => page.getByRole("button", { name });
/**
 * Exact, and within the dialog: "Problem" as part of a name would also match a tooth called "Tooth
 * 16 — Problem".
 */
const chip = (name: string) => page.getByRole("dialog").getByRole("button", { name, exact: true });
const note = () => page.getByRole("textbox", { name: "Tooth note" });
const dialog = (name: string) => page.getByRole("dialog", { name });
const refusals = () => page.getByRole("alert");

// Some tests make the window narrower or lower, so each one starts again from the same size.
beforeEach(() => page.viewport(1000, 800));

test("a note and the status pressed right after it are one write, also on a tooth without a mark", async () => {
  const { puts } = await openChart([]);
  await button("Tooth 16").click();
  await note().fill("near the nerve");
  // The press takes the focus out of the note. Were the note saved by that alone, there would be
  // two writes, and the first would be for a tooth that has no status yet.
  await chip("Problem").click();
  await expect.element(page.getByText("Saved")).toBeVisible();
  expect(puts).toEqual(['16 {"status":"problem","note":"near the nerve"}']);
  await expect.element(button("Tooth 16 — Problem: near the nerve")).toBeVisible();

  await note().fill("deep");
  // The same by keyboard: two steps back from the note reach Watch by way of another stop. Leaving
  // the note like this must not save it by itself either, or `slice(1)` would hold two writes.
  await userEvent.keyboard("{Shift>}{Tab}{Tab}{/Shift}{Enter}");
  await expect.element(button("Tooth 16 — Watch: deep")).toBeVisible();
  expect(puts.slice(1)).toEqual(['16 {"status":"watch","note":"deep"}']);
});

test.each([
  ["the close button", () => button("Close").click()],
  ["Escape", () => userEvent.keyboard("{Escape}")],
  ["another tooth", () => button("Tooth 26").click()],
  ["Enter", () => userEvent.keyboard("{Enter}")],
  ["going to another app", () => dispatchEvent(new Event("blur"))],
  ["the choice of several teeth", () => button("Select several").click()],
])("a typed note is saved by %s", async (_, leave) => {
  const { puts } = await openChart([mark("16", { condition: "caries", note: "old" })]);
  await button("Tooth 16").click();
  await note().fill("new");
  // `dispatchEvent` gives false when a listener has cancelled the event. Here that means the
  // browser would ask before it closes a page with a note not yet saved.
  expect(dispatchEvent(new Event("beforeunload", { cancelable: true }))).toBe(false);
  await leave();
  await expect.element(button("Tooth 16 — Watch · Caries: new")).toBeVisible();
  // One write, although several of these ways both close the panel and take the focus from the
  // note. The condition stays "caries" without being sent.
  expect(puts).toEqual(['16 {"note":"new"}']);
});

test("folding the section saves the note that was being typed, or keeps it where it was", async () => {
  let isRefusing = false;
  // While `isRefusing` is false this gives false, and the write goes through.
  const answer = () => isRefusing && Promise.reject(staffFailure("/teeth/16", 500));
  const { puts, fold, unfold } = await openChart([mark("16")], { answer });
  // The first round is saved. Before the second, `isRefusing` is set, so "new" is sent and refused
  // while the section is folded, and the alert must show even then.
  for (const text of ["old", "new"]) {
    await button("Tooth 16").click();
    await note().fill(text);
    await fold();
    await vi.waitFor(() => expect(puts.at(-1)).toBe(`16 {"note":"${text}"}`));
    if (isRefusing)
      await expect.element(refusals()).toMatchTextContent(/^Tooth 16: .* hasn’t confirmed this/);
    isRefusing = true;
    await unfold();
  }
  // The alert's button leads back to the tooth, where the refused text still stands and can be
  // sent again with Enter.
  await refusals().getByRole("button", { name: "Tooth 16" }).click();
  await expect.element(note()).toHaveValue("new");
  isRefusing = false;
  await note().click();
  await userEvent.keyboard("{Enter}");
  await expect.element(button("Tooth 16 — Watch: new")).toBeVisible();
  expect(dialog("Tooth 16").getByRole("alert").elements()).toEqual([]);
});

test("a note on a tooth without a mark waits for its status, also when the section is folded", async () => {
  const { puts, fold, unfold } = await openChart([mark("26")]);
  await button("Tooth 16").click();
  await expect.element(button("Details")).toBeDisabled();
  await note().fill("near the nerve");
  await expect.element(dialog("Tooth 16").getByText("Choose a status first")).toBeVisible();
  await button("Tooth 26").click();
  // The text waits with tooth 16 and must not turn up in the field of the next tooth.
  await expect.element(note()).toHaveValue("");
  await fold();
  await unfold();
  await expect.element(refusals()).toMatchTextContent("Tooth 16: Choose a status first");
  // Neither the change of tooth nor the folding has sent anything. The status chosen below then
  // takes the note along in one write.
  expect(puts).toEqual([]);
  await refusals().getByRole("button", { name: "Tooth 16" }).click();
  await chip("Problem").click();
  await expect.element(button("Tooth 16 — Problem: near the nerve")).toBeVisible();
  expect(puts).toEqual(['16 {"status":"problem","note":"near the nerve"}']);
  await button("Close").click();
  expect(refusals().elements()).toEqual([]);
});

test("a status keeps the note, and a note the status, that a colleague has written meanwhile", async () => {
  const { puts, teeth, writeElsewhere } = await openChart([mark("16"), mark("26")]);
  await button("Tooth 16").click();
  // Waits until the empty note is on the screen, so that the colleague's changes come after the
  // chart has been read.
  await expect.element(note()).toHaveValue("");
  writeElsewhere([mark("16", { note: "penicillin first" }), mark("26", { status: "problem" })]);
  await chip("Problem").click();
  await expect.element(note()).toHaveValue("penicillin first");
  await button("Tooth 26").click();
  await note().fill("deep");
  await button("Close").click();
  await expect.element(button("Tooth 26 — Problem: deep")).toBeVisible();
  expect(puts).toEqual(['16 {"status":"problem"}', '26 {"note":"deep"}']);
  // Tooth 16 was written first and 26 after it. Each goes to the end of the store, which leaves
  // them in this order.
  expect(teeth()).toMatchObject([{ status: "problem", note: "penicillin first" }, { note: "deep" }]);
});

test("a note that is being typed and a colleague's new one both stay", async () => {
  const { teeth, writeElsewhere } = await openChart([]);
  await button("Tooth 16").click();
  await note().fill("deep");
  await button("Close").click();
  writeElsewhere([mark("16", { note: "penicillin first" })]);
  // The dash picks the tooth in the drawing. "Tooth 16" alone would also match the button in the
  // alert about the note that waits for a status.
  await button("Tooth 16 —").click();
  await expect.element(note()).toHaveValue("deep");
  await chip("Problem").click();
  await expect.element(note()).toHaveValue("deep\npenicillin first");
  await expect.element(page.getByText("Saved")).toBeVisible();
  expect(teeth()).toMatchObject([{ status: "problem", note: "deep\npenicillin first" }]);
});

test("a colleague's note that was not on this screen yet isn't lost either", async () => {
  const { puts, writeElsewhere } = await openChart([mark("16")]);
  await button("Tooth 16").click();
  await note().fill("deep");
  writeElsewhere([mark("16", { note: "penicillin first" })]);
  await button("Close").click();
  // The chart has sent "deep" alone, as `puts` shows, and the clinic has put it before the note it
  // holds. The line break between them reads as a space in the button's name.
  await expect.element(button("Tooth 16 — Watch: deep penicillin first")).toBeVisible();
  expect(puts).toEqual(['16 {"note":"deep"}']);
});

test("what is typed while a change is being saved stays, and is saved afterwards", async () => {
  const slow = Promise.withResolvers<void>();
  // Every write waits for the same promise. Once it is resolved, later ones pass without delay.
  const { puts, teeth } = await openChart([], { answer: () => slow.promise });
  await button("Tooth 16").click();
  await note().fill("near");
  await chip("Problem").click();
  await expect.element(dialog("Tooth 16").getByRole("status")).toMatchTextContent("Saving…");
  await note().fill("near the nerve");
  await button("Close").click();
  slow.resolve();
  await expect.element(button("Tooth 16 — Problem: near the nerve")).toBeVisible();
  // The first write has "near" with the status, the second the text typed during the wait. The
  // panel is closed before the first is answered, so the second must not depend on its being open.
  expect(puts).toHaveLength(2);
  expect(teeth()).toMatchObject([{ status: "problem", note: "near the nerve" }]);
});

test("a refusal is told on its own tooth, in the clinic's words, where the text still is", async () => {
  const slow = Promise.withResolvers<void>();
  let isRefusing = true;
  const answer = async ([, tooth]: Put) => {
    // Only tooth 16 is held back and refused. Tooth 26 is saved in the meantime, so one slow tooth
    // doesn't hold up another.
    if (tooth !== "16" || !isRefusing) return;
    await slow.promise;
    throw staffFailure("/teeth/16", 403, { messageEn: "Only a dentist", messageAr: "…" });
  };
  const { puts } = await openChart([mark("16"), mark("26")], { answer });
  await button("Tooth 16").click();
  await note().fill("near the nerve");
  await button("Tooth 26").click();
  await chip("Sound").click();
  await expect.element(button("Tooth 26 — Sound")).toBeVisible();
  slow.resolve();
  await expect.element(refusals()).toMatchTextContent("Tooth 16: Only a dentist");
  // The panel of tooth 26 is open when the refusal arrives, and must not show it as its own.
  expect(dialog("Tooth 26").getByRole("alert").elements()).toEqual([]);

  isRefusing = false;
  await refusals().getByRole("button", { name: "Tooth 16" }).click();
  await expect.element(dialog("Tooth 16").getByRole("alert")).toBeVisible();
  await expect.element(note()).toHaveValue("near the nerve");
  await chip("Problem").click();
  await expect.element(button("Tooth 16 — Problem: near the nerve")).toBeVisible();
  expect(refusals().elements()).toEqual([]);
  // The refused note, the status of tooth 26, and one write for tooth 16 that carries both its
  // status and the note that was kept.
  expect(puts).toHaveLength(3);
});

test("of several teeth those that were not saved are named and stay selected", async () => {
  const answer = ([, tooth]: Put) => {
    if (tooth === "16") throw staffFailure("/teeth/16", 500);
  };
  const { puts } = await openChart([mark("11", { note: "chip" }), mark("26")], { answer });
  await button("Select several").click();
  for (const tooth of ["11", "16", "26"]) await button(`Tooth ${tooth}`).click();
  // Tooth 16 is the one without a mark. That blocks the conditions for all three, while the
  // statuses can be pressed.
  await expect.element(page.getByText("1 of 3 teeth is unmarked — choose a status first")).toBeVisible();
  await expect.element(button("Caries")).toBeDisabled();
  await button("Problem").click();
  await expect.element(refusals()).toMatchTextContent("2 of 3 saved — failed: 16");
  // All three were tried, in the order of selection: a failure in the middle doesn't stop the
  // rest.
  expect(puts).toEqual(['11 {"status":"problem"}', '16 {"status":"problem"}', '26 {"status":"problem"}']);
  const pressed = [...document.querySelectorAll("[data-tooth][aria-pressed=true]")];
  expect(pressed.map((tooth) => tooth.getAttribute("data-tooth"))).toEqual(["16"]);
  // Another tooth makes another selection, and the message belonged to the one before.
  await button("Tooth 11").click();
  await expect.element(refusals()).not.toBeInTheDocument();
});

test("on a narrow phone no tooth moves from under the finger that selects several, and no word below is broken", async () => {
  await page.viewport(360, 700);
  // As in the chart's sections.
  document.body.style.cssText = "margin: 0 20px; overflow-wrap: anywhere";
  onTestFinished(() => document.body.removeAttribute("style"));
  await openChart([]);
  await button("Edit").dblClick();
  // The page scrolls now, and not later.
  const scrolled = new Promise((done) => document.addEventListener("scrollend", done, { once: true }));
  await button("Select several").dblClick();
  await scrolled;
  const next = button("Tooth 36");
  await next.click();
  await expect.element(button("Sound")).toBeInViewport(WHOLE);
  const { top } = next.element().getBoundingClientRect();
  // Ten frames give a late scroll or a change of layout time to show itself. A single look right
  // after the press could miss it.
  for (let frame = 0; frame < 10; frame++) await new Promise(requestAnimationFrame);
  expect(next.element().getBoundingClientRect().top).toBe(top);
  const word = document.createRange();
  // The last child is the word, after the sign. A text has one rectangle for each line it takes,
  // so a single one means that it isn't broken.
  word.selectNodeContents(button("Problem").element().lastChild as Node);
  expect(word.getClientRects()).toHaveLength(1);
});

test("whatever is selected, deselected or marked, no tooth moves at the end of the page, nor a charted one that isn't drawn", async () => {
  await page.viewport(390, 700);
  await openChart([mark("55")]);
  await button("Edit").click();
  await button("Select several").click();
  const teeth = ["Tooth 36", "Tooth 55"].map((name) => button(name).element());
  const tops = () => teeth.map((tooth) => tooth.getBoundingClientRect().top);
  // The second top less the first: tops of 300 and 520 give 220. The distance stays the same when
  // the whole page scrolls, so it shows whether something between the two teeth has grown.
  const apart = () => tops().reduce((drawn, below) => below - drawn);
  const asBefore = apart();
  await button("Tooth 36").click();
  expect(apart()).toBe(asBefore);
  // At the very end, a page that becomes shorter is scrolled back by the browser, which would move
  // the teeth. From here on the tops themselves are compared, as first the hint and then the whole
  // bar goes away.
  scrollTo(0, document.documentElement.scrollHeight);
  const before = tops();
  await button("Problem").click();
  await expect.element(page.getByText("choose a status first")).not.toBeInTheDocument();
  expect(tops()).toEqual(before);
  await button("Tooth 36").click();
  await expect.element(button("Clear selection")).not.toBeInTheDocument();
  expect(tops()).toEqual(before);
});

test("a change sends only its own field, and pressing a condition again clears it", async () => {
  const { puts } = await openChart([mark("16", { procedureStatus: "planned", surfaces: ["O"], note: "x" })]);
  await button("Tooth 16").click();
  await chip("Caries").click();
  await chip("Mesial (M)").click();
  await expect.element(button("Tooth 16 — Watch · Caries · Planned · MO: x")).toBeVisible();
  await chip("Caries").click();
  await expect.element(button("Tooth 16 — Watch · Planned · MO: x")).toBeVisible();
  // The choice of surfaces goes with the condition, but the surfaces stay recorded, as "MO" in the
  // name shows.
  expect(chip("Mesial (M)").elements()).toEqual([]);
  // Mesial was added to ["O"] and yet stands first: surfaces are sent in a fixed order, not in
  // that of the presses.
  expect(puts).toEqual(['16 {"condition":"caries"}', '16 {"surfaces":["M","O"]}', '16 {"condition":null}']);
});

test("a double click is one press", async () => {
  const { puts } = await openChart([]);
  await button("Tooth 16").click();
  await chip("Problem").dblClick();
  await chip("Details").click();
  await chip("Caries").dblClick();
  await expect.element(button("Tooth 16 — Problem · Caries")).toBeVisible();
  await chip("Sound").click();
  await expect.element(button("Tooth 16 — Sound · Caries")).toBeVisible();
  // A second press of Caries that counted would have cleared it with `{"condition":null}`.
  expect(puts).toEqual(['16 {"status":"problem"}', '16 {"condition":"caries"}', '16 {"status":"ok"}']);
});

test("a tooth's details open where they can be seen", async () => {
  await page.viewport(1000, 600);
  await openChart([mark("16")]);
  await button("Tooth 16").click();
  await chip("Details").click();
  await expect.element(chip("Referred out")).toBeInViewport(WHOLE);
});

test("a tooth that a colleague has cleared meanwhile is cleared", async () => {
  let teeth = [mark("16")];
  // The clinic answers 404 because the mark is already gone. That is what was asked for, so it
  // must end as a success, without an alert.
  const clearTooth = async () => {
    teeth = [];
    throw staffFailure("/teeth/16", 404);
  };
  await openChart([], { db: { getTeeth: async () => teeth, clearTooth } });
  await button("Tooth 16").click();
  await chip("Clear mark").click();
  // The first press only asks. The mark is there until the question itself is pressed.
  await expect.element(button("Tooth 16 — Watch")).toBeVisible();
  await chip("Delete the mark and its timeline?").click();
  await expect.element(button("Tooth 16 — not recorded")).toBeVisible();
  expect(refusals().elements()).toEqual([]);
  // The pressed button goes away with the mark, so the focus has to be given a new place in the
  // panel.
  await expect.element(chip("Sound")).toHaveFocus();
});

test("teeth can be charted with the keyboard, and are called as the clinic calls them", async () => {
  const { puts } = await openChart([], { db: { getToothNumbering: async () => "universal" } });
  const first = button("Tooth 3 (FDI 16) — not recorded");
  await expect.element(first).toBeVisible();
  await expect.element(page.getByText("Permanent dentition (Universal)")).toBeVisible();
  (first.element() as SVGElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(dialog("Tooth 3")).toHaveFocus();
  await userEvent.keyboard("{Tab}{Tab}{Enter}");
  await expect.element(page.getByText("Saved")).toBeVisible();
  // Universal 3 is FDI 16. The numbering changes what people read, while the record keeps its FDI
  // number.
  expect(puts).toEqual(['16 {"status":"ok"}']);
  await userEvent.keyboard("{Escape}");
  // Closing gives the focus back to the tooth it came from, so that the keyboard can go on there.
  await expect.element(button("Tooth 3 (FDI 16) — Sound")).toHaveFocus();
});

test.each([
  [5, "55"],
  ["٥", "55"],
  [" 8 ", "18"],
  ["", "18"],
])("at the age of %j the first tooth is %s", async (age, tooth) => {
  // The age may arrive as text, with spaces or in Arabic digits, and the cast lets such values
  // through. An empty one counts as an adult, so the first tooth is 18.
  const getPatient = async () => ({ ...PATIENT, age: age as number });
  // The numbering can't be read here, and the teeth must be drawn all the same.
  const getToothNumbering = () => Promise.reject(staffFailure("/tooth-numbering", 500));
  await openChart([], { db: { getPatient, getToothNumbering } });
  await expect
    .element(page.getByRole("group", { name: "Tooth chart" }).getByRole("button").first())
    .toBeVisible();
  expect(document.querySelector("[data-tooth]")?.getAttribute("data-tooth")).toBe(tooth);
});

test("while teeth change, a place can be switched to its primary tooth and back", async () => {
  const getPatient = async () => ({ ...PATIENT, age: 8 });
  const { puts } = await openChart([mark("64")], { db: { getPatient } });
  await expect.element(button("Tooth 64 — Watch")).toBeVisible();
  await button("Tooth 14").click();
  await button("Primary tooth").click();
  await chip("Problem").click();
  await expect.element(button("Tooth 54 — Problem")).toBeVisible();
  expect(puts).toEqual(['54 {"status":"problem"}']);
  await button("Primary tooth").click();
  await expect.element(dialog("Tooth 14")).toBeVisible();
  // Place 14 and its primary tooth 54 have separate records: the problem marked on 54 doesn't pass
  // to 14.
  await expect.element(button("Tooth 14 — not recorded")).toBeVisible();
});

test.each([
  [13, "54"],
  [8, "54"],
  [5, "14"],
])(
  "what is charted stays in sight at the age of %i, though the drawing has no place for tooth %s",
  async (age, tooth) => {
    const getPatient = async () => ({ ...PATIENT, age });
    const { puts } = await openChart([mark("14"), mark("54")], { db: { getPatient } });
    // Both teeth are charted in every case, though at each of these ages one of them has no place
    // in the drawing. It must be possible to open and mark that one too.
    for (const charted of ["14", "54"])
      await expect.element(button(`Tooth ${charted} — Watch`)).toBeVisible();
    await button(`Tooth ${tooth} — Watch`).click();
    await chip("Problem").click();
    await expect.element(button(`Tooth ${tooth} — Problem`)).toBeVisible();
    expect(puts).toEqual([`${tooth} {"status":"problem"}`]);
  },
);

test("on a phone the chart is for reading until somebody presses Edit", async () => {
  await page.viewport(390, 800);
  const { puts } = await openChart([mark("16", { note: "x" })]);
  await button("Tooth 16").click();
  await expect.element(page.getByText("Watch — x")).toBeVisible();
  await expect.element(dialog("Tooth 16").getByText("Reading — tap «Edit» to record")).toBeVisible();
  // Before Edit is pressed, the note is plain text and there is no field to type in.
  expect(note().elements()).toEqual([]);
  await userEvent.keyboard("{Escape}");
  await button("Edit").click();
  await button("Tooth 16").click();
  await note().fill("y");
  await page.getByRole("dialog").click({ position: { x: 20, y: 5 } }); // beside the sheet
  await expect.element(button("Tooth 16 — Watch: y")).toBeVisible();
  expect(puts).toHaveLength(1);
  await button("Done").click();
  await expect.element(button("Edit")).toBeVisible();
});

test("whoever can't tell colours apart knows a tooth's status by the shape of its sign, as the legend has it", async () => {
  const statuses = ["ok", "watch", "problem"] as const;
  // The statuses go to teeth 11, 12 and 13, one each.
  await openChart(statuses.map((status, at) => mark(`1${at + 1}`, { status })));
  await expect.element(button("Tooth 11")).toBeVisible();
  const signOf = (part: string) => document.querySelector(`${part} path[d]:last-of-type`)?.getAttribute("d");
  const signs = statuses.map((status) => signOf(`[data-tooth-status=${status}]`));
  // A sign that is missing or used twice would make the set smaller than three.
  expect(new Set(signs).size).toBe(3);
  expect(statuses.map((status) => signOf(`[data-tooth-legend-item=${status}]`))).toEqual(signs);
});

test("reception reads the chart, and nobody charts teeth that are not read yet", async () => {
  await page.viewport(390, 800);
  const session = { role: "receptionist" } as const;
  const slow = Promise.withResolvers<void>();
  const getTeeth = () => slow.promise.then(() => [mark("16")]);
  await openChart([], { session, db: { getTeeth } });
  // Until the teeth are read there is no tooth to press, so nobody can take a charted tooth for an
  // unrecorded one.
  expect(button(/Tooth/).elements()).toEqual([]);
  slow.resolve();
  await button("Tooth 16").click();
  await expect.element(page.getByText("Reception may read the chart; a dentist records it.")).toBeVisible();
  expect(button("Edit").elements()).toEqual([]);
});

test("on the black ground of a contrast theme, the number of every tooth can be read", async () => {
  await showContrastTheme();
  await openChart([mark("16")]);
  await button("Tooth 17").click();
  // The computed fill comes as "rgb(…)", so the expected colours are written in that form.
  const colourOf = (part: string) => getComputedStyle(document.querySelector(part) as Element).fill;
  const [white, black] = ["rgb(255, 255, 255)", "rgb(0, 0, 0)"];
  // One tooth with a mark, one without, and the one that is open, whose number is black where the
  // others are white.
  expect(["16", "15", "17"].map((tooth) => colourOf(`[data-tooth="${tooth}"] text`))).toEqual([
    white,
    white,
    black,
  ]);
});
