/*
 * Renders the strip, the panel and the dialog in a browser, with the calls to the clinic's
 * database replaced by functions that each test chooses. A test hands over its notes through db,
 * presses what a person would press, and then looks at the page and, for writes, at the calls that
 * were made. The notes store in between is the real one. It is shared by all three components and
 * outlives a render, so it is reset before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import { PENDING_PREFIX } from "../../../data/offline/read-policy.ts";
import { findLosses } from "../../../data/page-losses.ts";
import { forgetPageMemory } from "../../../data/page-memory.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { StaffMember } from "../../../data/records/session.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { skipPauses } from "../../staff-kit/skip-pauses-fixture.ts";
import { type Given, renderStaff, SESSION } from "../../workspace/staff-fixture.tsx";
import "../../../shell/boot/global.css";
import { comeBack } from "../../../kit/come-back-fixture.ts";
import { useSharedReads } from "../../workspace/layout/use-shared-reads.ts";
import { HighlightedStrip } from "./HighlightedStrip.tsx";
import { NotePanel } from "./NotePanel.tsx";
import { NotesDialog } from "./NotesDialog.tsx";

/**
 * Notes with this author are one's own and get the buttons for deleting and pinning; the others
 * can only be hidden.
 */
const me = SESSION.clinician.id;
const patients = [{ id: "ali", fullName: "Ali", fullNameAr: "" }] as Patient[];
const close = () => {};

// Without this, notes and drafts from one test could turn up in the next, as both are kept outside
// the components.
beforeEach(() => {
  forgetPageMemory();
  notesStore.open(null);
});

/**
 * The body serves as the id too, so two notes in one test need different bodies or an id of their
 * own. The author is Hala unless a test says otherwise, and fields come last so that they win over
 * all defaults.
 */
const note = (body: string, fields: Partial<Note> = {}) =>
  ({
    ...{ id: body, patientId: "ali", authorId: "hala", authorName: "Hala", body, visibility: "private" },
    ...{ createdAt: new Date().toISOString(), forReception: false, sharedWith: [], ...fields },
  }) as Note;
/**
 * Counts from zero: three notes are called note 0, note 1 and note 2.
 */
const notes = (count: number, visibility: Note["visibility"]) =>
  [...Array(count).keys()].map((number) => note(`note ${number}`, { visibility }));

/**
 * A test that passes its own getAllAnnotations replaces the one here, and then the first argument
 * has no effect.
 */
const db = (all: Note[], calls: Given["db"] = {}): Given["db"] => ({
  getAllAnnotations: async () => all,
  getStaff: async () => [],
  ...calls,
});
/**
 * Finds a part of the text, so "note 1" would also match note 10. The tests that use it have few
 * enough notes for that not to matter.
 */
const card = (text: string) => page.getByRole("listitem").filter({ hasText: text });
/**
 * Has to be exact, because "Pin" is also found in "Unpin" and "Delete" in "Yes, delete".
 */
const button = (name: string) => page.getByRole("button", { name, exact: true });

test.each<Lang>(["ar", "en"])(
  "the strip fades at its end until somebody has scrolled there (%s)",
  async (lang) => {
    // Narrow enough that twelve cards don't fit, or there would be nothing to scroll to.
    await page.viewport(390, 800);
    await renderStaff(<HighlightedStrip patients={patients} onOpenAll={close} />, {
      lang,
      db: db(notes(15, "shared")),
    });
    const row = page.getByRole("list");
    await expect.element(row).toHaveAttribute("data-strip-edge", "more");
    expect(row.getByRole("listitem").elements()).toHaveLength(12);
    await expect.element(page.getByText("15", { exact: true })).toBeVisible();
    // In a row that runs from right to left, the way to the end is negative. The distance is
    // larger than the row, and the browser stops at the edge.
    const toEnd = lang === "ar" ? -9999 : 9999;
    row.element().scrollBy(toEnd, 0);
    await expect.element(row).toHaveAttribute("data-strip-edge", "end");
    // Going back shows that the edge follows the scrolling both ways and isn't settled once the
    // end was reached.
    row.element().scrollBy(-toEnd, 0);
    await expect.element(row).toHaveAttribute("data-strip-edge", "more");
  },
);

/**
 * The shared reads are a hook and need a component around them; the other tests do without them.
 */
function StripInFrame() {
  useSharedReads();
  return <HighlightedStrip patients={patients} onOpenAll={close} />;
}

test("what a colleague has highlighted shows to somebody who comes back to the page", async () => {
  const getAllAnnotations = vi.fn(async () => notes(1, "shared"));
  const countRequestedReservations = async () => 0;
  await renderStaff(<StripInFrame />, { db: db([], { getAllAnnotations, countRequestedReservations }) });
  // Waits for the first answer. If the mock changed earlier, the first read could already bring
  // both notes, and the return to the page would prove nothing.
  await expect.element(card("note 0").getByRole("button")).toHaveAccessibleDescription("note 0");
  getAllAnnotations.mockResolvedValue(notes(2, "shared"));
  comeBack();
  await expect.element(card("note 1")).toBeVisible();
});

test("authors delete a note after a question, everybody else hides it and can take that back, and a failure changes nothing", async () => {
  const dismissAnnotation = vi.fn(async () => ({}) as never);
  const all = [note("mine", { authorId: me }), note("hers")];
  await renderStaff(<NotesDialog patients={patients} onClose={close} />, {
    db: db(all, { dismissAnnotation, showAnnotationAgain: async (id) => note(id) }),
  });

  // Fails one time only. The second press meets the normal answer again, so the same button first
  // reports the failure and then hides the note.
  dismissAnnotation.mockRejectedValueOnce(new Error("→ 500"));
  await button("Hide from me").click();
  await expect.element(page.getByText("Could not hide the note")).toBeVisible();
  await button("Hide from me").click();
  await expect.element(page.getByText("Hidden from your screens")).toBeVisible();
  await expect.element(card("hers")).not.toBeInTheDocument();
  await button("Undo").click();
  await expect.element(card("hers")).toBeVisible();

  await button("Delete").click();
  await expect.element(page.getByText("removes the note for everyone")).toBeVisible();
  // The two calls are the failed and the successful hiding. Opening the question must not have
  // sent a third.
  expect(dismissAnnotation).toHaveBeenCalledTimes(2);
  await button("Yes, delete").click();
  await expect.element(page.getByText("Note deleted")).toBeVisible();
  await expect.element(card("mine")).not.toBeInTheDocument();
  expect(dismissAnnotation).toHaveBeenLastCalledWith("mine");
});

test("a note that can't be pinned says so and stays as it was", async () => {
  const setAnnotationVisibility = vi.fn(async () => note("mine", { authorId: me, visibility: "pinned" }));
  // The other note is listed first and highlighted already, so the author's note can lead the list
  // at the end only because it was pinned. Being somebody else's, it has no pin button, which
  // leaves exactly one to press.
  const all = [note("hers", { visibility: "shared" }), note("mine", { authorId: me })];
  await renderStaff(<NotesDialog patients={patients} onClose={close} />, {
    db: db(all, { setAnnotationVisibility }),
  });
  // Registered after the render, and used up by the first press.
  setAnnotationVisibility.mockRejectedValueOnce(new Error("→ 500"));
  await button("Pin").click();
  await expect.element(page.getByText("The note could not be changed")).toBeVisible();
  await button("Pin").click();
  await expect.element(button("Unpin")).toBeVisible();
  await expect.element(page.getByRole("listitem").first()).toMatchTextContent("mine");
});

test("a note that waits for the network says so, and can't be changed before the clinic has it", async () => {
  await renderStaff(<NotesDialog patients={patients} onClose={close} />, {
    db: db([note("waits", { id: `${PENDING_PREFIX}1`, authorId: me }), note("is there", { authorId: me })]),
  });
  // Another note by the same author has its buttons. Their absence on the waiting note therefore
  // comes from its pending id and not from who wrote it.
  await expect.element(card("is there").getByRole("button", { name: "Delete" })).toBeVisible();
  await expect.element(card("waits")).toMatchTextContent("Waiting to sync");
  await expect.element(card("waits").getByRole("button", { name: /Pin|Delete/ })).not.toBeInTheDocument();
});

test("Arabic readers see an author's Arabic name, and for somebody who has left the one in the note", async () => {
  const hala = { id: "hala", fullName: "Hala", fullNameAr: "هالة" } as StaffMember;
  await renderStaff(<NotesDialog patients={patients} onClose={close} />, {
    lang: "ar",
    db: db([note("hers"), note("his", { authorId: "omar", authorName: "Omar" })], {
      // Omar is missing from the staff on purpose, so only the name stored in his note is left to
      // show.
      getStaff: async () => [hala],
    }),
  });
  await expect.element(card("hers")).toMatchTextContent("هالة");
  // The note itself says Hala, so this fails if the stored name is preferred to the staff list.
  await expect.element(card("hers")).not.toMatchTextContent("Hala");
  await expect.element(card("his")).toMatchTextContent("Omar");
});

test("a long list of notes shows forty more at a time", async () => {
  await renderStaff(<NotesDialog patients={patients} onClose={close} />, { db: db(notes(95, "private")) });
  // Of 95 notes 40 are shown, which leaves 55. The first press makes it 80 and leaves 15, and the
  // second raises the limit to 120.
  await button("+55").click();
  await button("+15").click();
  expect(page.getByRole("listitem").elements()).toHaveLength(95);
  // What is left is now -25, and a button such as "+-25" must not appear.
  await expect.element(page.getByRole("button", { name: /^\+/ })).not.toBeInTheDocument();
});

test("receptionists see the notes for them, and notes that could not be read are not called missing", async () => {
  const all = [note("for them", { forReception: true }), note("for dentists")];
  // The first read fails, and the one after "Try again" brings both notes.
  const getAllAnnotations = vi.fn(async () => all).mockRejectedValueOnce(new Error("→ 500"));
  await renderStaff(<NotePanel patients={patients} patientId="" onClose={close} />, {
    session: { role: "receptionist" },
    db: db(all, { getAllAnnotations }),
  });
  await expect.element(page.getByRole("alert")).toBeVisible();
  // Checked after the alert is there. Before any answer the line would be absent anyway, and the
  // check would pass for the wrong reason.
  await expect.element(page.getByText("No notes yet")).not.toBeInTheDocument();
  await button("Try again").click();
  await expect.element(card("for them")).toBeVisible();
  await expect.element(card("for dentists")).not.toBeInTheDocument();
});

// Beside Ali's conversation the note is about Noor, so the test can tell the conversation that a
// draft belongs to from the patient it is about.
test("a begun note stays beside its conversation and with the patient chosen for it, and reaches nobody else", async () => {
  skipPauses();
  const addAnnotation = vi.fn(async (patientId: string, body: string) => note(body, { patientId }));
  const sara = { id: "sara", fullName: "Sara", fullNameAr: "" } as Patient;
  const noor = { id: "noor", fullName: "Noor", fullNameAr: "" } as Patient;
  const all = [...patients, sara, noor];
  // Only the patient's id differs between two panels, as when somebody goes from one conversation
  // to another while the notes are open.
  const beside = (patientId: string) => <NotePanel patients={all} patientId={patientId} onClose={close} />;
  const { show } = await renderStaff(beside("ali"), {
    db: db([], { addAnnotation, listPatients: async () => all }),
  });
  const text = page.getByRole("textbox", { name: "Write a note…" });
  const patient = page.getByRole("combobox");
  await patient.fill("noor");
  await page.getByRole("option", { name: "Noor" }).click();
  await text.fill("Call the lab");

  await show(beside("sara"));
  // The unsent text is still known, and is listed under Ali, beside whose conversation it was
  // begun, although it is about Noor.
  expect(findLosses()).toEqual([{ what: "text", where: expect.stringContaining("Ali") }]);
  await expect.element(text).toHaveValue("");
  await expect.element(patient).toHaveValue("Sara");
  // Enter sends the note, and it goes to Sara, whom nobody had to choose.
  await userEvent.type(text, "Is pregnant{Enter}");
  await expect.element(card("Is pregnant")).toBeVisible();

  await show(<p>The panel is closed</p>);
  await show(beside("ali"));
  // The panel had been gone entirely, so the chosen patient comes from the kept draft and not from
  // a composer that was still mounted.
  await expect.element(patient).toHaveValue("Noor");
  // It is still being sent when the panel is closed.
  const answer = Promise.withResolvers<void>();
  // Holds the answer back until the test releases it, so that the panel can close while the write
  // is under way. The answer is a pinned note because the strip shows highlighted ones only.
  addAnnotation.mockImplementationOnce(async (patientId, body) => {
    await answer.promise;
    return note(body, { patientId, visibility: "pinned" });
  });
  await userEvent.type(text, "{Enter}");
  // With the panel gone, the note can reach the strip only through the store.
  await show(<HighlightedStrip patients={all} onOpenAll={close} />);
  answer.resolve();
  await expect.element(card("Call the lab")).toBeVisible();
  // Exactly two writes, in this order: nothing was sent twice, and the draft from Ali's
  // conversation went to Noor.
  expect(addAnnotation.mock.calls.map(([about, body]) => `${about}: ${body}`)).toEqual([
    "sara: Is pregnant",
    "noor: Call the lab",
  ]);
  // The next note beside this conversation is about its own patient again.
  await show(beside("ali"));
  await expect.element(patient).toHaveValue("Ali");
});
