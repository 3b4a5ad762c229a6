/*
 * Drives the note composer in a real browser, from typing and choosing to the calls that reach the
 * clinic. `clinic` supplies a fake `db` whose `addAnnotation` is a mock: a test makes it wait,
 * fail or answer, then reads the recorded arguments. Lost answers are the main concern, since a
 * repeated note must neither be stored twice nor reach another patient's file. The rest covers the
 * choice of patient and the list of colleagues.
 */
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Note } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import { renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import { skipPauses } from "../skip-pauses-fixture.ts";
import { NoteComposer } from "./NoteComposer.tsx";

const patients = ["Ali", "Sara"].map((name) => ({ id: name.toLowerCase(), fullName: name, fullNameAr: "" }));
const [ali, sara] = patients as [Patient, Patient];
/**
 * Ids run from c0 to c29. Thirty is more than the 24 that a searched list shows at first.
 */
const team = Array.from({ length: 30 }, (_, index) => ({
  id: `c${index}`,
  fullName: `Colleague ${index}`,
  fullNameAr: "",
})) as StaffMember[];

const text = page.getByRole("textbox", { name: "Write a note…" });
/**
 * Counts what is on the page at this instant, without waiting, so it is polled wherever the list
 * may still be loading.
 */
const chips = () => document.querySelectorAll("[data-note-sharechip]").length;

/**
 * `getStaff` answers with 31 people, of whom the composer offers 30.
 */
function clinic(addAnnotation = vi.fn(async () => ({}) as Note)) {
  return { addAnnotation, db: { addAnnotation, getStaff: async () => [SESSION.clinician, ...team] } };
}

test("a note is sent once with all that was chosen, and only its visibility stays for the next one", async () => {
  // The promise stays open until the test calls `stored`, which gives time to look at the composer
  // while the note is on its way.
  let stored = (_: Note) => {};
  const { db, addAnnotation } = clinic(vi.fn(() => new Promise<Note>((resolve) => (stored = resolve))));
  const onSent = vi.fn();
  await renderStaff(<NoteComposer patientId="ali" onSent={onSent} />, { db });
  await page.getByRole("button", { name: "Pinned" }).click();
  await page.getByRole("button", { name: "For reception" }).click();
  await page.getByRole("button", { name: "Share with…" }).click();
  // Without the picker the list isn't searched, and all 30 stand there at once.
  await expect.poll(chips).toBe(30);
  await page.getByRole("button", { name: "Colleague 7" }).click();
  // The first Enter meets an empty field and sends nothing. Shift+Enter breaks the line, and the
  // space at the end is trimmed from the body.
  await userEvent.type(text, "{Enter}two{Shift>}{Enter}{/Shift}lines ");
  // The first Enter sends; the second finds the write still under way and is dropped.
  await userEvent.keyboard("{Enter}{Enter}");
  expect(addAnnotation.mock.calls).toEqual([
    [
      "ali",
      "two\nlines",
      "pinned",
      { forReception: true, sharedWith: ["c7"], clientRef: expect.any(String) },
    ],
  ]);
  expect(onSent).not.toHaveBeenCalled();
  stored({} as Note);
  await expect.element(text).toHaveValue("");
  expect(onSent).toHaveBeenCalledOnce();
  await expect
    .element(page.getByRole("button", { name: "For reception" }))
    .toHaveAttribute("aria-pressed", "false");
  // The choice itself was cleared, but `lastVisibility` now holds "pinned" and takes its place.
  await expect.element(page.getByRole("button", { name: "Pinned" })).toHaveAttribute("aria-pressed", "true");
  expect(chips()).toBe(0);
});

test("a refused note stays in the field, and a message says so", async () => {
  // The status at the end of the message decides what is told: 422 gives "Not saved", while 502 in
  // the next tests gives "hasn’t confirmed".
  const { db, addAnnotation } = clinic(vi.fn().mockRejectedValue(new Error("/annotations → 422")));
  await renderStaff(<NoteComposer patientId="ali" />, { db });
  await userEvent.type(text, "Call the lab");
  // Enter is held down for five key presses, and still there is one call.
  await userEvent.keyboard("{Enter>5/}");
  expect(addAnnotation).toHaveBeenCalledOnce();
  await expect.element(page.getByText("Not saved — check your connection and try again")).toBeVisible();
  await expect.element(text).toHaveValue("Call the lab");
});

test("what is changed in a note after a lost answer is saved too, and only in one note", async () => {
  const stored: Note = { id: "n1", patientId: "ali", body: "Call", visibility: "private" } as Note;
  // Only the first call fails. The second answers with the body "Call", as if the first attempt
  // had been stored after all.
  const { db, addAnnotation } = clinic(vi.fn(async () => stored).mockRejectedValueOnce(new Error("→ 502")));
  const updateAnnotation = vi.fn(async (_: string, body: string) => ({ ...stored, body }));
  await renderStaff(<NoteComposer patientId="ali" />, { db: { ...db, updateAnnotation } });
  await userEvent.type(text, "Call{Enter}");
  await expect.element(page.getByText(/^The clinic hasn’t confirmed this/)).toBeVisible();
  await userEvent.type(text, " the lab{Enter}");
  await expect.element(text).toHaveValue("");
  // The answer to the repeated note still says "Call", so the difference is sent as a change to
  // n1.
  expect(updateAnnotation.mock.calls).toEqual([["n1", "Call the lab"]]);
  // The fourth argument holds the options with `clientRef`. Equal options mean that both attempts
  // carry the same reference.
  const [first, second] = addAnnotation.mock.calls.map((args: unknown[]) => args[3]);
  expect(second).toEqual(first);
});

test("a note whose answer was lost, sent for another patient, is theirs alone, and the writer is told whose file may have the first", async () => {
  skipPauses();
  const { db, addAnnotation } = clinic(
    vi.fn(async () => ({ id: "n2" }) as Note).mockRejectedValueOnce(new Error("→ 502")),
  );
  const updateAnnotation = vi.fn();
  const getPatient = async () => ali;
  await renderStaff(<NoteComposer showPicker patients={[ali, sara]} initialPatientId="ali" />, {
    db: { ...db, updateAnnotation, getPatient, listPatients: async () => [sara] },
  });
  await userEvent.type(text, "Penicillin allergy{Enter}");
  await expect.element(page.getByText(/^The clinic hasn’t confirmed this/)).toBeVisible();
  await userEvent.fill(page.getByRole("combobox"), "sara");
  await page.getByRole("option", { name: "Sara" }).click();
  // The text was kept when the patient changed, so Enter alone sends it again, now about Sara.
  await userEvent.type(text, "{Enter}");
  await expect.element(page.getByText(/^Your first attempt may be in the file of Ali/)).toBeVisible();
  await expect.element(text).toHaveValue("");
  const [first, second] = addAnnotation.mock.calls.map(([id, , , options]: unknown[]) => [id, options]);
  expect([first?.[0], second?.[0]]).toEqual(["ali", "sara"]);
  // Reception and sharing are the same in both calls, so what differs is `clientRef`: Sara's note
  // goes out as a new one, not as a repeat of Ali's.
  expect(second?.[1]).not.toEqual(first?.[1]);
  expect(updateAnnotation).not.toHaveBeenCalled();
});

test("the note is about the chosen patient, also when the list is read again", async () => {
  skipPauses();
  const { db, addAnnotation } = clinic();
  const composer = (list: Patient[]) => <NoteComposer showPicker patients={list} initialPatientId="ali" />;
  // With an empty list `chosenId` falls back to `initialPatientId`, which is enough to send.
  const view = await renderStaff(composer([]), { db: { ...db, listPatients: async () => [sara] } });
  // Before the list is there, it is about the patient beside whose conversation it is written.
  await userEvent.type(text, "Is pregnant{Enter}");
  await expect.element(text).toHaveValue("");

  await view.show(composer([ali, sara]));
  const patient = page.getByRole("combobox");
  await expect.element(patient).toHaveValue("Ali");
  // Typing a name picks nobody. Until an option is clicked, Enter brings the message and the text
  // stays in the field.
  await userEvent.fill(patient, "sara");
  await userEvent.type(text, "Pain again{Enter}");
  await expect.element(page.getByText("Pick a patient first")).toBeVisible();
  await userEvent.click(patient);
  await page.getByRole("option", { name: "Sara" }).click();
  // The same patients as new objects, as after another read. The pick is held in state, so Sara
  // stays chosen.
  await view.show(composer([{ ...ali }, { ...sara }]));
  await userEvent.type(text, "{Enter}");
  await expect
    .poll(() => addAnnotation.mock.calls.map(([about]: unknown[]) => about))
    .toEqual(["ali", "sara"]);
});

test("a large team is searched and shown in portions, and isn't taken for empty when it couldn't be read", async () => {
  const { db } = clinic();
  const getStaff = vi.fn(db.getStaff).mockRejectedValueOnce(new Error("/staff → 500"));
  await renderStaff(<NoteComposer showPicker />, { db: { ...db, getStaff } });
  // The failed read has to be over before the list is opened, or the message might not be there
  // yet.
  await expect.poll(() => getStaff.mock.settledResults.length).toBe(1);
  await page.getByRole("button", { name: "Share with…" }).click();
  await expect.element(page.getByText("Your colleagues’ names could not be loaded")).toBeVisible();
  await expect.element(page.getByText("No one on the team matches that.")).not.toBeInTheDocument();
  await page.getByRole("button", { name: "Retry" }).click();
  // With the picker the list comes in portions: 24 first, then the other 6.
  await expect.poll(chips).toBe(24);
  await page.getByRole("button", { name: "Show more · +6" }).click();
  expect(chips()).toBe(30);
  const search = page.getByRole("textbox", { name: "Search the team…" });
  await userEvent.fill(search, "COLLEAGUE 2");
  // The digit may stand anywhere in the name and case doesn't matter: 2, 12 and 20 to 29 make 12.
  expect(chips()).toBe(12);
  // The title, the accent and the order of the words make no difference, and Arabic digits match
  // Latin ones, which leaves Colleague 27.
  await userEvent.fill(search, "dr. ٢٧ collēague");
  expect(chips()).toBe(1);
  await userEvent.fill(search, "zz");
  await expect.element(page.getByText("No one on the team matches that.")).toBeVisible();
});
