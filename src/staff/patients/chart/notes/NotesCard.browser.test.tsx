/*
 * Runs the notes card in a real browser against a clinic that is only a list in memory. openNotes
 * keeps that list in a closure, and its db methods read and replace it, so a reload returns what
 * earlier presses have changed. Single tests swap one method to refuse a write, lose its answer or
 * hold it back. Rows are found by their author's name, and presses are limited to one row. Most
 * checks wait for the page, but those on elements() look once and need a wait before them.
 */
import { useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { Note } from "../../../../data/records/chart.ts";
import { staffFailure } from "../../../../data/requests/request-errors.ts";
import { notification } from "../../../workspace/notifications/notification-fixture.ts";
import type { Given } from "../../../workspace/staff-fixture.tsx";
import { OPEN, renderInChart } from "../chart-fixture.tsx";
import { NotesCard } from "./NotesCard.tsx";

/**
 * Notes belong to the signed-in "me" unless told otherwise. The given fields are spread last, so
 * note("waits", { id: "pending:1" }) has the pending id but is still found as "Dr. waits".
 */
const note = (id: string, given: Partial<Note> = {}): Note => ({
  id,
  patientId: "p1",
  authorId: "me",
  authorName: `Dr. ${id}`,
  body: "Call the lab",
  visibility: "private",
  createdAt: "2025-03-09T08:05:00Z",
  forReception: false,
  sharedWith: [],
  ...given,
});

/**
 * Holds the open state that the card expects from its parent. OPEN is spread first, so the state
 * here wins over the fixture's.
 */
function FoldingCard({ isFolded = false }) {
  const [open, setOpen] = useState(!isFolded);
  return <NotesCard {...OPEN} open={open} onToggleSection={() => setOpen(!open)} />;
}

/** Opens the card at a clinic that has these notes and keeps what is changed. */
function openNotes(notes: Note[], { db, ...given }: Given = {}) {
  // Replaced and never mutated, so the array the test passed in stays as it was and
  // showAnnotationAgain can return to it.
  let stored = notes;
  // Answers with the whole changed note, because the card puts the answer in place of the old one.
  // The cast holds only for an id that is in the list.
  const change = (id: string, changes: Partial<Note>) => {
    stored = stored.map((one) => (one.id === id ? { ...one, ...changes } : one));
    return stored.find((one) => one.id === id) as Note;
  };
  const remove = (id: string) => {
    stored = stored.filter((one) => one.id !== id);
  };
  // The test's own db methods are spread after these, so a test replaces the one it is about and
  // keeps the others.
  return renderInChart(<FoldingCard />, {
    ...given,
    db: {
      getAnnotations: async () => stored,
      addAnnotation: async (_, body, visibility) => {
        // The id is fixed, so the added note is found as row("new"). A test that adds two would
        // have two notes with the same id.
        const added = note("new", { body, visibility });
        stored = [...stored, added];
        return added;
      },
      setAnnotationVisibility: async (id, visibility) => change(id, { visibility }),
      updateAnnotation: async (id, body) => change(id, { body }),
      removeAnnotation: async (id) => remove(id),
      dismissAnnotation: async (id) => {
        remove(id);
        return null;
      },
      showAnnotationAgain: async (id) => {
        // Brings back the whole first list and not just this note, so changes made earlier in the
        // test are undone in it as well.
        stored = notes;
        return stored.find((one) => one.id === id) as Note;
      },
      ...db,
    },
  });
}

/**
 * The text matches anywhere in the row, so an id must not be the beginning of another one used in
 * the same test.
 */
const row = (id: string) => page.getByRole("article").filter({ hasText: `Dr. ${id}` });
/**
 * The exact name keeps "Delete" from also matching "Yes, delete".
 */
const press = (id: string, name: string) => row(id).getByRole("button", { name, exact: true }).click();
/**
 * Reads the buttons at that moment without retrying, and gives an empty list when the row isn't
 * there.
 */
const buttonsOf = (id: string) =>
  row(id)
    .getByRole("button")
    .elements()
    .map(({ textContent }) => textContent.trim());

test("authors change and delete their notes, others archive them, and a note that waits can only be read", async () => {
  await openNotes([
    note("mine"),
    note("theirs", { authorId: "c2", visibility: "shared" }),
    note("waits", { id: "pending:1" }),
  ]);
  // Waits for the first read, since buttonsOf below doesn't.
  await expect.element(row("mine")).toBeVisible();
  expect(buttonsOf("mine")).toEqual(["Private", "Edit", "Delete"]);
  expect(buttonsOf("theirs")).toEqual(["Archive"]);
  // This note is by "me" as well, so the missing buttons come from its pending id.
  expect(buttonsOf("waits")).toEqual([]);
  await expect.element(row("waits")).toMatchTextContent("Waiting to sync");

  await press("mine", "Private");
  await expect.element(row("mine")).toMatchTextContent("Shared");
  await press("theirs", "Archive");
  await expect.element(row("theirs")).not.toBeInTheDocument();
  // The undo goes through showAnnotationAgain, and the row returns from the note it answers with.
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(row("theirs")).toBeVisible();
});

test("a note is deleted by the second press on the same button", async () => {
  await openNotes([note("a"), note("b")]);
  await press("a", "Delete");
  await press("b", "Delete");
  // Arming b has disarmed a, so a's button is back to its first label.
  expect(buttonsOf("a")).toContain("Delete");
  // Opening the edit disarms b too. If it didn't, the button would still ask "Yes, delete" after
  // Cancel, and the next press on "Delete" would find nothing.
  await press("b", "Edit");
  await press("b", "Cancel");
  await press("b", "Delete");
  await press("b", "Yes, delete");
  await expect.element(page.getByText("Note deleted")).toBeVisible();
  await expect.element(row("b")).not.toBeInTheDocument();
  await expect.element(row("a")).toBeVisible();
});

// Each case names the method that is refused, the buttons pressed in order, and the message
// expected.
test.each([
  ["setAnnotationVisibility", ["Private"], "Not saved"],
  ["removeAnnotation", ["Delete", "Yes, delete"], "Could not delete note"],
  ["updateAnnotation", ["Edit", "Save"], "Not saved"],
] as const)("when %s is refused, a message says so and the note stays", async (method, presses, told) => {
  // A 422 is a clear refusal, unlike the 502 in the next test, where the write may have gone
  // through.
  const refuse = async () => Promise.reject(staffFailure("/annotations", 422));
  await openNotes([note("a")], { db: { [method]: refuse } });
  for (const name of presses) await press("a", name);
  await expect.element(page.getByText(told)).toBeVisible();
  await expect.element(row("a")).toBeVisible();
});

test.each([
  ["setAnnotationVisibility", ["Private"], ["Shared", "Edit", "Delete"]],
  ["removeAnnotation", ["Delete", "Yes, delete"], []],
] as const)(
  "when the answer to %s is lost, the note shows as the clinic has it",
  async (method, presses, shown) => {
    // Stands for the clinic having made the change. It is set before the write throws, so the read
    // after the failure already returns the new state.
    let isDone = false;
    await openNotes([], {
      db: {
        getAnnotations: async () => {
          if (!isDone) return [note("a")];
          return method === "removeAnnotation" ? [] : [note("a", { visibility: "shared" })];
        },
        [method]: async () => {
          isDone = true;
          throw staffFailure("/annotations", 502);
        },
      },
    });
    for (const name of presses) await press("a", name);
    // Polled, because the row changes only when the reload after the failure has come back. For
    // the deletion the row is gone and the list is empty.
    await expect.poll(() => buttonsOf("a")).toEqual(shown);
  },
);

test("while a text is being saved, nobody is told that it isn't saved", async () => {
  // The promise never settles, so a's save is still under way when b is opened.
  await openNotes([note("a"), note("b")], { db: { updateAnnotation: () => new Promise(() => {}) } });
  await press("a", "Edit");
  await page.getByRole("textbox", { name: "Write a note…" }).first().fill("Call the lab now");
  await press("a", "Save");
  await press("b", "Edit");
  await expect.element(row("b").getByRole("textbox")).toBeVisible();
  // The check runs once, so b's field is awaited first; by then opening b would have brought up
  // the message.
  expect(page.getByText("Change not saved").elements()).toEqual([]);
});

test("what was typed into a note stays when another is opened, and when it is typed on while it is saved", async () => {
  // The answer is held back so that typing can go on between Save and the clinic's reply.
  const answer = Promise.withResolvers<Note>();
  await openNotes([note("a"), note("b")], { db: { updateAnnotation: () => answer.promise } });
  const field = page.getByRole("textbox", { name: "Write a note…" }).first();
  await press("a", "Edit");
  await field.fill("Call the lab now");
  await press("b", "Edit");
  // Unlike in the test above, a's text hasn't been sent here, so leaving it for b is told.
  await expect.element(page.getByText("Change not saved")).toBeVisible();
  await press("b", "Cancel");
  await press("a", "Edit");
  // The edit is started with the stored body again, yet the text typed before wins.
  await expect.element(field).toHaveValue("Call the lab now");
  await press("a", "Save");
  await userEvent.type(field, " and more");
  answer.resolve(note("a", { body: "Call the lab now" }));
  // Save is enabled again once the write has ended. Without this wait the value would be checked
  // before the answer could have overwritten it.
  await expect.element(page.getByRole("button", { name: "Save" })).toBeEnabled();
  await expect.element(field).toHaveValue("Call the lab now and more");
});

test("a note is marked as done when its alert is", async () => {
  // Only a and c may be marked. The second notification names b in ref but c in refAnnotationId,
  // and c counts. Two of those that name e fail because one has no doneAt and the other is of type
  // chat.
  const done = { type: "note", doneAt: "2025-03-09T09:00:00Z" } as const;
  const notifications = [
    notification("1", { ...done, ref: "a" }),
    notification("2", { ...done, ref: "b", refKind: "annotation", refAnnotationId: "c" }),
    notification("3", { ...done, ref: "d", refKind: "unknown" }),
    notification("4", { ...done, ref: "e", doneAt: null }),
    notification("5", { ...done, ref: "e", type: "chat" }),
    notification("6", { ...done, ref: "e", refKind: "annotation", refAnnotationId: "" }),
  ];
  await openNotes(
    ["a", "b", "c", "d", "e"].map((id) => note(id)),
    { notifications },
  );
  await expect.element(row("a")).toMatchTextContent("Done ✓");
  // Collected in page order over all rows, so a mark on a wrong note would show up here too.
  const marked = [...document.querySelectorAll("[data-note-done]")].map(
    (mark) => mark.closest<HTMLElement>("[data-ann-row]")?.dataset.annRow,
  );
  expect(marked).toEqual(["a", "c"]);
  await expect.element(page.getByText(/^1 “done” mark/)).toBeVisible();
});

test("without notes the card offers to add one, but not before it knows that there are none", async () => {
  // Three states follow one another: not read yet, read failed, and read with no notes. The button
  // may appear in the last alone.
  const answer = Promise.withResolvers<Note[]>();
  const getAnnotations = vi.fn(() => answer.promise);
  await openNotes([], { db: { getAnnotations } });
  const add = page.getByRole("button", { name: "+ Add a note" });
  // Makes sure the read has begun, so the missing button isn't just a page that hasn't rendered.
  await expect.poll(() => getAnnotations.mock.calls.length).toBe(1);
  expect(add.elements()).toEqual([]);
  answer.reject(staffFailure("/annotations", 500));
  const retry = page.getByRole("button", { name: "Try again" });
  await expect.element(retry).toBeVisible();
  expect(add.elements()).toEqual([]);
  // The first promise stays rejected, so the retry needs a new answer.
  getAnnotations.mockResolvedValue([]);
  await retry.click();
  await add.click();
  await expect.element(page.getByPlaceholder("Write a note…")).toHaveFocus();
});

test("without notes the folded section says so, and unfolds into the button alone, also by keyboard", async () => {
  await renderInChart(<FoldingCard isFolded />);
  const title = page.getByRole("button", { name: "Notes & queries", exact: true });
  await expect.element(page.getByText("0", { exact: true })).toBeVisible();
  // Focus is set directly and the rest goes by Enter, so each following step depends on the card
  // moving the focus.
  (title.element() as HTMLElement).focus();
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByRole("button", { name: "+ Add a note" })).toHaveFocus();
  // The unfolded empty section is the add button alone, without the header that was just pressed.
  expect(page.getByRole("button").elements()).toHaveLength(1);
  await userEvent.keyboard("{Enter}");
  await expect.element(page.getByPlaceholder("Write a note…")).toHaveFocus();
  await expect.element(title).toBeVisible();
});

test("whoever writes a note goes on with it when the last one is deleted", async () => {
  await openNotes([note("a")]);
  const field = page.getByPlaceholder("Write a note…");
  // The typed text is a draft, and that keeps the card from shrinking to the add button when its
  // last note goes.
  await field.fill("Call him");
  await press("a", "Delete");
  await press("a", "Yes, delete");
  await expect.element(row("a")).not.toBeInTheDocument();
  await expect.element(field).toHaveValue("Call him");
});

test("a new note shows in the list, and one that is half typed is still there after the section was folded", async () => {
  await openNotes([note("a")]);
  await expect.element(row("a")).toBeVisible();
  const field = page.getByPlaceholder("Write a note…");
  await field.fill("Call him");
  await page.getByRole("button", { name: "Send" }).click();
  await expect.element(row("new")).toBeVisible();
  await expect.element(field).toHaveValue("");
  await field.fill("And");
  await page.getByRole("button", { name: "Collapse section" }).click();
  // The badge counts the first note and the new one, and stays visible while the rows are gone.
  await expect.element(page.getByText("2", { exact: true })).toBeVisible();
  expect(row("a").elements()).toEqual([]);
  await page.getByRole("button", { name: "Expand section" }).click();
  await expect.element(field).toHaveValue("And");
});
