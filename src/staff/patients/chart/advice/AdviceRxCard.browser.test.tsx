/*
 * Drives the advice and prescription card in a browser against a small clinic kept in memory. A
 * test fills `clinic`, draws the card with `open`, acts mostly through accessible names, then
 * checks the page, `clinic` or both. The fake `db` reads and writes `clinic`, so a test plays a
 * colleague by altering it behind the card's back. For a lost answer or a refusal it replaces a
 * single method of `db`.
 */
import { useState } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { ClinicData } from "../../../../data/clinic-data/clinic-data.ts";
import type { Advice, Regimen } from "../../../../data/records/chart.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { comeBack } from "../../../../kit/come-back-fixture.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { OPEN, renderInChart } from "../chart-fixture.tsx";
import { NEW_ADVICE } from "./AdviceForm.tsx";
import { AdviceRxCard } from "./AdviceRxCard.tsx";
import { NEW_REGIMEN } from "./RegimenForm.tsx";

/**
 * Later spreads win: the defaults of the form, then what a stored row has besides, then what the
 * test asks for. So `advice({})` is a routine one that the patient sees.
 */
const advice = (fields: Partial<Advice>): Advice => ({
  ...NEW_ADVICE,
  ...{ id: "a1", patientId: "p1", sortOrder: 1, archivedAt: null, bodyAr: "نصيحة" },
  ...fields,
});
/**
 * Works like `advice`; `drug({})` is Paracetamol with the id "r1". `since` is emptied after the
 * form's defaults, so a line tells a start only where a test gives one.
 */
const drug = (fields: Partial<Regimen>): Regimen => ({
  ...NEW_REGIMEN,
  ...{ id: "r1", patientId: "p1", indicationAr: "", instructionsAr: "", updatedAt: "", archivedAt: null },
  since: "",
  ...{ drugName: "Paracetamol" },
  ...fields,
});

/** What the clinic has. Each test changes how it answers. */
let clinic: { advice: Advice[]; regimens: Regimen[] };

beforeEach(() => {
  // The methods of `db` look `clinic` up at each call, so they find the new object.
  clinic = { advice: [], regimens: [] };
});

/**
 * Changes the stored row in place. Null, for an id that isn't there, is what AdviceSection takes
 * as removed meanwhile.
 */
function change<Row extends { id: string }>(rows: Row[], id: string, changes: object): Row | null {
  const row = rows.find((one) => one.id === id);
  return row ? Object.assign(row, changes) : null;
}

const db = {
  // A copy, as over a network. With the stored rows themselves, a change in `clinic` would reach
  // the card without any read.
  getAdvice: async () => structuredClone(clinic.advice),
  getRegimens: async () => structuredClone(clinic.regimens),
  addAdvice: async (_patientId, { clientRef, ...fields }) => {
    const made = advice({ ...fields, id: clientRef });
    // The `clientRef` becomes the id, so sending the same form twice stores one row and still gets
    // an answer.
    if (!clinic.advice.some(({ id }) => id === clientRef)) clinic.advice.push(made);
    return made;
  },
  patchAdvice: async (id, changes) => change(clinic.advice, id, changes),
  addRegimen: async (_patientId, { clientRef, ...fields }) => {
    const made = drug({ ...fields, id: clientRef });
    if (!clinic.regimens.some(({ id }) => id === clientRef)) clinic.regimens.push(made);
    return made;
  },
  patchRegimen: async (id, changes) => change(clinic.regimens, id, changes),
} satisfies Partial<ClinicData>;

/**
 * The card leaves its folding to its owner, so this one keeps that state and lets a test fold it
 * for real.
 */
function FoldingCard() {
  const [isOpen, setOpen] = useState(true);
  return <AdviceRxCard {...OPEN} open={isOpen} onToggleSection={() => setOpen(!isOpen)} />;
}

/**
 * The methods in `given.db` are laid over the fake ones, so a test names just those that it
 * changes. Waiting for a heading shows that the card is drawn, not that its rows have been read.
 */
async function open(given: Given = {}) {
  await renderInChart(<FoldingCard />, { ...given, db: { ...db, ...given.db } });
  await expect.element(page.getByRole("heading", { level: 4 }).first()).toBeVisible();
}

/**
 * Exact, so that a short name such as "Edit" doesn't match a longer one.
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });
/**
 * Not exact, so "Advice (English" finds its box by part of the label.
 */
const box = (name: string) => page.getByRole("textbox", { name });
/**
 * A locator looks for its element anew at each use, so it can be made once, before any card is
 * drawn.
 */
const fold = button("Advice & Rx");
/**
 * Gives back the promise of the check, so a caller has to await it.
 */
const toast = (text: string) =>
  expect.element(page.getByRole("status").filter({ hasText: text })).toBeVisible();
const drugField = box("Drug");

// "First" precedes the second text because 1 sorts before 2, though it comes later in the data.
// The warning comes after both, as its kind has a later group, and the archived advice is left
// out.
test("advice stands by kind and in its order, a prescription line says how the drug is taken", async () => {
  clinic.advice = [
    advice({ id: "a1", kind: "warning", bodyAr: "نزف", sortOrder: 1 }),
    advice({ id: "a2", bodyAr: "ثانياً", sortOrder: 2 }),
    advice({ id: "a3", bodyAr: "", body: "First", titleAr: "أولاً", sortOrder: 1 }),
    advice({ id: "a4", bodyAr: "Gone", archivedAt: "2025-03-09T08:00:00Z" }),
  ];
  const amoxicillin = drug({ drugName: "Amoxicillin", strength: "500 mg", doseQty: "1", duration: "5 days" });
  // 22:00 UTC on 1 June is expected as 2 June, so the day is that of a place at least two hours
  // ahead of UTC. Five days from then are long past, hence "duration over".
  const since = "2025-06-01T22:00:00.000Z";
  clinic.regimens = [
    { ...amoxicillin, form: "capsule", notes: "Ask again", instructions: "With water", since },
    drug({
      id: "r2",
      drugName: "Gel",
      frequency: "OTHER",
      frequencyText: "at noon",
      route: "topical",
      prn: true,
    }),
  ];
  await open();
  // The first paragraph of each item holds its main line. It is polled below because the rows come
  // after the headings.
  const rows = () =>
    page
      .getByRole("listitem")
      .elements()
      .map((row) => row.querySelector("p")?.textContent);
  await expect
    .poll(rows)
    .toEqual([
      "First",
      "ثانياً",
      "نزف",
      "capsule 1 — TID · three times daily — after meals — 5 days — started 02/06/2025, duration over",
      "at noon — PRN (as needed) — topical",
    ]);
  await expect.element(page.getByText("Not shown to patient · Ask again")).toBeVisible();
});

// The second save must repeat the first one under the same reference, or the clinic would have the
// drug twice.
test("a new drug is hidden from the patient, and one form makes one line although its answer is lost", async () => {
  let isAnswered = false;
  const addRegimen: typeof db.addRegimen = async (...given) => {
    const made = await db.addRegimen(...given);
    // Thrown after the row is stored: the answer is lost, not the request. A TypeError is what
    // `fetch` rejects with when the network fails.
    if (!isAnswered) throw new TypeError("Failed to fetch");
    return made;
  };
  await open({ db: { addRegimen } });
  await button("+ Add drug").click();
  await button("Save drug").click();
  await toast("Enter a drug name");
  await drugField.fill("Amoxicillin");
  await button("Save drug").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("hasn’t confirmed this");
  // The line is there although the save seemed to fail, while the form stays open for another try.
  await expect.element(page.getByRole("listitem")).toMatchTextContent("Amoxicillin");

  // Folding takes the form off the page, so both the draft and its reference have to outlive it.
  await fold.click();
  await expect.element(drugField).not.toBeInTheDocument();
  await fold.click();
  await expect.element(drugField).toHaveValue("Amoxicillin");
  isAnswered = true;
  await button("Save drug").click();
  await expect.element(drugField).not.toBeInTheDocument();
  // An array in `toMatchObject` must also match in length, so a second row would fail here.
  expect(clinic.regimens).toMatchObject([{ drugName: "Amoxicillin", shareToPatient: false }]);
});

// A new drug starts with a timing, the "after meals" of the first test. Left in place, it would
// contradict "one hour before breakfast".
test("a frequency in words goes without the timing that the form had before", async () => {
  await open();
  await button("+ Add drug").click();
  await drugField.fill("Omeprazole");
  await page.getByRole("combobox", { name: "Frequency" }).selectOptions("OTHER");
  await box("Frequency").fill("one hour before breakfast");
  await button("Save drug").click();
  await toast("Drug added");
  expect(clinic.regimens).toMatchObject([{ frequencyText: "one hour before breakfast", timing: "" }]);
});

// The fifth word is a drug that isn't a penicillin, written in the language of the row.
test.each([
  ["en", "a penicillin allergy on file", "+ Add drug", "Drug", "Paracetamol"],
  ["ar", "في ملف المريض حساسية من البنسلين", "+ إضافة دواء", "الدواء", "باراسيتامول"],
] as const)(
  "in %s a penicillin warns while it is typed and on its line",
  async (lang, warning, add, name, other) => {
    // One active penicillin, one that was stopped and one other drug, so exactly one line may warn
    // once the allergy is known.
    clinic.regimens = [
      drug({ id: "r1", drugName: "Augmentin" }),
      drug({ id: "r2", drugName: "Ampiclox", status: "stopped" }),
      drug({ id: "r3" }),
    ];
    // Read at each call of `getBaseline`, so a new value below is found by the next read.
    let drugAllergy = "";
    await open({ lang, db: { getBaseline: async () => ({ patientId: "p1", drugAllergy }) } });
    const rows = page.getByRole("listitem");
    await expect.element(rows.first()).toMatchTextContent("Augmentin");
    expect(rows.getByText(warning).elements()).toEqual([]);

    drugAllergy = "Penicillin";
    // Only this click comes between the new allergy and the warning, so opening the form has to
    // read the baseline again.
    await button(add).click();
    await expect.element(rows.first()).toMatchTextContent(warning);
    expect(rows.getByText(warning).elements()).toHaveLength(1);
    const field = page.getByRole("textbox", { name, exact: true });
    // Part of the name is enough for the warning, which goes once the name is another drug's.
    await field.fill("Amoxi");
    await expect.element(page.getByRole("alert")).toMatchTextContent(warning);
    await field.fill(other);
    await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  },
);

// The allergies are read again at each save. One that differs from what was shown stops the write
// and is told; repeating the same action then goes through.
test("a drug is saved once its prescriber has seen the allergy that a colleague has just recorded", async () => {
  let drugAllergy = "NKDA";
  clinic.regimens = [drug({ drugName: "Ibuprofen", status: "stopped" })];
  await open({ db: { getBaseline: async () => ({ patientId: "p1", drugAllergy }) } });
  await button("+ Add drug").click();
  await drugField.fill("Aspirin 81");
  drugAllergy = "Aspirin";
  await button("Save drug").click();
  const told = page.getByRole("alert").filter({ hasText: "an allergy that you may not have seen" });
  await expect.element(told).toMatchTextContent("“Aspirin”");
  // The one row is the stopped Ibuprofen, so the aspirin wasn't stored.
  expect(clinic.regimens).toHaveLength(1);
  await button("Save drug").click();
  await toast("Drug added");
  expect(clinic.regimens).toHaveLength(2);

  // The text has changed since it was last told, so it counts as unseen again, also for a change
  // of status.
  drugAllergy = "Aspirin, ibuprofen";
  const status = page.getByRole("combobox", { name: "Status: Ibuprofen" });
  await status.selectOptions("active");
  await expect.element(told).toMatchTextContent("“Aspirin, ibuprofen”");
  // Index 0 is still Ibuprofen, because the fake clinic adds new rows at the end.
  expect(clinic.regimens[0]?.status).toBe("stopped");
  await status.selectOptions("active");
  await expect.poll(() => clinic.regimens[0]?.status).toBe("active");
});

test("a double click doesn't go past an allergy that its prescriber hasn't read", async () => {
  const getBaseline = vi.fn(async () => ({ patientId: "p1", drugAllergy: "NKDA" }));
  await open({ db: { getBaseline } });
  await button("+ Add drug").click();
  await drugField.fill("Aspirin 81");
  // Just these two are faked, since the test itself waits for a real animation frame below.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  try {
    // Clearing the calls made while the card opened lets the count of 1 below mean the read of
    // this save.
    getBaseline.mockClear().mockResolvedValue({ patientId: "p1", drugAllergy: "Aspirin" });
    // The element's own `click` fires at once, without the checks and waiting of a locator, which
    // would be too slow for a double click.
    const save = button("Save drug").element() as HTMLButtonElement;
    save.click();
    await expect.poll(() => getBaseline.mock.calls.length).toBe(1);
    // Gives the page a frame to draw the allergy, so the second click falls just after it appears.
    await new Promise(requestAnimationFrame);
    save.click();
    // Lets half a second of timers run, so a write that was merely put off would show up in
    // `clinic`.
    await vi.advanceTimersByTimeAsync(500);
    await expect.element(page.getByRole("alert").filter({ hasText: "“Aspirin”" })).toBeVisible();
    expect(clinic.regimens).toEqual([]);
  } finally {
    // In `finally`, so a failed check doesn't leave the next tests with a clock that stands still.
    vi.useRealTimers();
  }
});

// While the allergies are unknown, the box shows its plain label instead of suggesting a drug that
// might be dangerous.
test("the example of a drug is a penicillin, so it shows only once the allergies are read", async () => {
  let isBroken = true;
  const getBaseline = async () => {
    if (isBroken) throw staffFailure("/baseline", 500);
    return { patientId: "p1", drugAllergy: "NKDA" };
  };
  await open({ db: { getBaseline } });
  await button("+ Add drug").click();
  // A function, because `poll` has to read the attribute afresh at each try.
  const example = () => drugField.element().getAttribute("placeholder");
  expect(example()).toBe("Drug");
  isBroken = false;
  // Makes the card read again, this time with an answer.
  comeBack();
  await expect.poll(example).toBe("Amoxicillin");
});

// A draft is left in two ways here, by opening another form and by cancelling. The first is found
// again through the add button, the second through Undo.
test("what was typed isn't lost when the form is closed or another one is opened", async () => {
  clinic.advice = [advice({ bodyAr: "نصيحة" })];
  await open();
  await button("+ Add advice").click();
  await box("Advice (English").fill("Brush twice");
  await button("Edit").click();
  await toast("Change not saved");
  await expect.element(box("Advice (Arabic")).toHaveValue("نصيحة");
  await button("Cancel").click();
  await button("+ Add advice").click();
  await expect.element(box("Advice (English")).toHaveValue("Brush twice");
  await button("Cancel").click();
  await button("Undo").click();
  await expect.element(box("Advice (English")).toHaveValue("Brush twice");
  await button("Save advice").click();
  await toast("Advice saved");
  // The empty object accepts the first row whatever it holds, but the clinic must have exactly
  // two.
  expect(clinic.advice).toMatchObject([{}, { body: "Brush twice", shareToPatient: true }]);
});

test("a corrected advice keeps what a colleague has changed meanwhile", async () => {
  clinic.advice = [advice({ bodyAr: "نصيحة" })];
  await open();
  await button("Edit").click();
  // The card isn't told of this and still holds `shareToPatient: true`. Saving the whole form
  // would share the advice again; sending just the changed `bodyAr` leaves it hidden.
  Object.assign(clinic.advice[0] ?? {}, { shareToPatient: false });
  await box("Advice (Arabic").fill("نصيحة أخرى");
  await button("Save advice").click();
  await toast("Advice saved");
  expect(clinic.advice).toMatchObject([{ bodyAr: "نصيحة أخرى", shareToPatient: false }]);
});

test("an advice whose correction got no answer can be put back as it was", async () => {
  clinic.advice = [advice({ bodyAr: "نصيحة" })];
  let isLost = true;
  const patchAdvice: typeof db.patchAdvice = async (id, changes) => {
    const changed = await db.patchAdvice(id, changes);
    // The change is already stored when this is thrown, so the clinic has the new text while the
    // form can't know it.
    if (isLost) throw staffFailure("/advice/a1", 502);
    return changed;
  };
  await open({ db: { patchAdvice } });
  await button("Edit").click();
  await box("Advice (Arabic").fill("نصيحة أخرى");
  await button("Save advice").click();
  await expect.element(page.getByText(/^The clinic hasn’t confirmed this/)).toBeVisible();
  isLost = false;
  // This is the text that the form began with. Measured against that nothing has changed, yet it
  // must be sent, as the clinic holds the other one.
  await box("Advice (Arabic").fill("نصيحة");
  await button("Save advice").click();
  await toast("Advice saved");
  expect(clinic.advice).toMatchObject([{ bodyAr: "نصيحة" }]);
});

test("a corrected advice that a colleague has removed meanwhile is there again", async () => {
  // The second advice is there to vanish: once it is gone from the page, the new read has arrived.
  clinic.advice = [advice({ bodyAr: "نصيحة" }), advice({ id: "a2", bodyAr: "ثلج" })];
  await open();
  await button("Edit").first().click();
  await box("Advice (Arabic").fill("نصيحة أخرى");
  clinic.advice = [advice({ archivedAt: "2026-03-09T08:00:00Z" })];
  comeBack();
  await expect.element(page.getByText("ثلج")).not.toBeInTheDocument();
  // The row being edited has left the list too, but its form stays, and the focus with it.
  await expect.element(box("Advice (Arabic")).toHaveFocus();
  await button("Save advice").click();
  await toast("Advice saved");
  await expect.element(page.getByRole("listitem")).toMatchTextContent("نصيحة أخرى");
  // The removed row stays archived with its old text, and the correction is stored as a second
  // row.
  expect(clinic.advice).toMatchObject([{ bodyAr: "نصيحة" }, { bodyAr: "نصيحة أخرى", archivedAt: null }]);
});

test("while one line is being changed, somebody can write the next one", async () => {
  clinic.regimens = [drug({})];
  // Holds back the answer to the first change until the new drug has been saved.
  const answer = Promise.withResolvers<void>();
  const patchRegimen: typeof db.patchRegimen = (...given) =>
    answer.promise.then(() => db.patchRegimen(...given));
  await open({ db: { patchRegimen } });
  await button("Hidden").click();
  await button("+ Add drug").click();
  // The form has a busy state apart from that of the lines, so it can be used while a line waits.
  await expect.element(drugField).toBeEnabled();
  await drugField.fill("Gel");
  await button("Save drug").click();
  await toast("Drug added");
  answer.resolve();
  await expect.element(button("Shown to patient")).toBeVisible();
  expect(clinic.regimens).toMatchObject([{ shareToPatient: true }, { drugName: "Gel" }]);
});

test("whoever may not share reads why, and the advice stays as it was", async () => {
  clinic.advice = [advice({})];
  const words = { messageEn: "Only a dentist can do that", messageAr: "فقط الطبيب" };
  // Refused with a reason in both languages; the card has to show these words.
  const patchAdvice = () => Promise.reject(staffFailure("/advice/a1", 403, words));
  await open({ db: { patchAdvice } });
  await button("Shown to patient").click();
  await expect.element(page.getByRole("alert")).toMatchTextContent("Only a dentist can do that");
  // Still pressed: the button follows what the clinic has accepted, not what was clicked.
  await expect.element(button("Shown to patient")).toHaveAttribute("aria-pressed", "true");
});

test("a medicine that was stopped isn't called shown, since patients don't see it, until it is active again", async () => {
  // Stored as shared but stopped, a pair for which the button reads "Hidden" and can't be pressed.
  clinic.regimens = [drug({ shareToPatient: true, status: "stopped" })];
  await open();
  await expect.element(button("Hidden")).toBeDisabled();
  await page.getByRole("combobox", { name: "Status: Paracetamol" }).selectOptions("Active");
  await expect.element(button("Shown to patient")).toBeEnabled();
});

test("a line is shown to the patient, stopped and removed, also when it can't be read again", async () => {
  clinic.regimens = [drug({})];
  let reads = 0;
  const getRegimens = async () => {
    // The first read finds 0 and is answered; from the second on they fail. What the page shows
    // afterwards must come from the answers to the writes.
    if (reads++ > 0) throw staffFailure("/regimens", 500);
    return structuredClone(clinic.regimens);
  };
  await open({ db: { getRegimens } });
  await button("Hidden").click();
  await expect.element(button("Shown to patient")).toBeEnabled();
  await page.getByRole("combobox", { name: "Status: Paracetamol" }).selectOptions("Stopped");
  await toast("Stopped");
  await expect.element(page.getByRole("listitem")).toHaveAttribute("data-rx-status", "stopped");
  expect(clinic.regimens).toMatchObject([{ shareToPatient: true, status: "stopped", archivedAt: null }]);
  await button("Remove").click();
  await expect.element(page.getByText("Paracetamol")).not.toBeInTheDocument();
  // The beginning of a timestamp such as "2025-…", so the row is archived and not deleted.
  expect(clinic.regimens[0]?.archivedAt).toMatch(/^20/);
  // The failed reads mustn't be told as failed saves.
  expect(page.getByText(/Not saved/).elements()).toEqual([]);
});

test("what can't be read again stays, and above it somebody can try once more", async () => {
  clinic.regimens = [drug({})];
  const getRegimens = vi.fn(db.getRegimens);
  await open({ db: { getRegimens } });
  await expect.element(page.getByText("Paracetamol")).toBeVisible();
  // From here on reading fails, while the rows of the first read are still on the page.
  getRegimens.mockRejectedValue(staffFailure("/regimens", 500));
  comeBack();
  const told = page.getByRole("alert").filter({ hasText: "Could not load" });
  await expect.element(told).toBeVisible();
  await expect.element(page.getByText("Paracetamol")).toBeVisible();
  // Another name than before, so seeing it proves that the button has read again.
  getRegimens.mockResolvedValue([drug({ drugName: "Ibuprofen" })]);
  await told.getByRole("button", { name: "Try again" }).click();
  await expect.element(page.getByText("Ibuprofen")).toBeVisible();
  await expect.element(told).not.toBeInTheDocument();
});

test("a removed line can be brought back from the message, also while another one is being changed", async () => {
  clinic.regimens = [drug({ id: "r1" }), drug({ id: "r2", drugName: "Gel" })];
  // A change of the second line never gets its answer, so the lines stay busy while Undo is
  // pressed.
  const patchRegimen: typeof db.patchRegimen = (id, changes) =>
    id === "r2" ? new Promise(() => {}) : db.patchRegimen(id, changes);
  await open({ db: { patchRegimen } });
  await button("Remove").first().click();
  await expect.element(page.getByText("Paracetamol")).not.toBeInTheDocument();
  // The first line is gone by now, so this is the button of the gel.
  await button("Hidden").click();
  await button("Undo").click();
  await expect.element(page.getByText("Paracetamol")).toBeVisible();
  await toast("The drug is back");
  expect(clinic.regimens).toMatchObject([{ archivedAt: null }, {}]);
});
