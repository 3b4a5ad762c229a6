// What staff do to the notes of a patient. A change shows here and on the home screen as soon as the clinic has it.
import { useState } from "react";
import { notesStore } from "../../../../data/clinic-data/notes-store.ts";
import type { Note, NoteVisibility } from "../../../../data/records/chart.ts";
import type { Id } from "../../../../data/records/session.ts";
import { useShowAgain } from "../../../staff-kit/notes/use-show-again.ts";
import { useEdits } from "../../../staff-kit/sections/use-edits.ts";
import { useReloadOnceSent } from "../../../workspace/reads/use-reload-once-sent.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../../workspace/use-guarded-write.ts";
import { useChart } from "../chart-context.tsx";

const COPY = {
  en: {
    deleted: "Note deleted",
    notDeleted: "Could not delete note",
    notArchived: "Could not complete this action",
  },
  ar: {
    deleted: "تم حذف الملاحظة",
    notDeleted: "تعذّر حذف الملاحظة",
    notArchived: "تعذّر تنفيذ العملية",
  },
};

/**
 * Three presses lead back to the start: private, shared, pinned, private.
 */
const NEXT: Record<NoteVisibility, NoteVisibility> = {
  private: "shared",
  shared: "pinned",
  pinned: "private",
};

export type NoteChanges = ReturnType<typeof useNoteChanges>;

/**
 * The card calls this once and shares the result with its rows. Visibility, deletion and archiving
 * go through act and share busy, while a changed text goes through edits, which has a busy of its
 * own.
 */
export function useNoteChanges() {
  const { db, session, t, lang, showToast, refreshNotifications } = useStaff();
  const { notes } = useChart().records;
  const { busy, save } = useGuardedWrite();
  const edits = useEdits<{ body: string }>("note edits");
  /** The note whose deletion has been asked for once. */
  const [armed, setArmed] = useState<Id | null>(null);
  const me = session.clinician.id;
  // Puts an archived note back after an undo. It is filtered out first in case a reload has
  // already brought it, then sorted in by createdAt, oldest first. The dates are compared as text,
  // which needs them all in the same ISO form.
  const tellHidden = useShowAgain((note) =>
    notes.change((list) =>
      [...list.filter(({ id }) => id !== note.id), note].sort((a, b) => (a.createdAt < b.createdAt ? -1 : 1)),
    ),
  );
  // A note can be changed from then on.
  useReloadOnceSent(notes.last ?? [], notes.reload);

  // The same function is applied to the chart's list and to the shared store, so it must return a
  // new list and cope with a note that isn't in it.
  function show(change: (list: Note[]) => Note[]): void {
    notes.change(change);
    notesStore.notesChanged(change, me);
  }
  const replace = (saved: Note) => show((list) => list.map((note) => (note.id === saved.id ? saved : note)));
  const remove = (id: Id) => show((list) => list.filter((note) => note.id !== id));

  /** After a failure the notes are read again: perhaps the clinic has made the change, and only its answer is lost. */
  async function act(write: () => Promise<unknown>, told?: string): Promise<boolean> {
    const isDone = await save(write, told === undefined ? undefined : () => told);
    // Not awaited, so the caller gets its answer before the fresh list arrives.
    if (!isDone) void notes.reload();
    return isDone;
  }

  return {
    busy,
    edits,
    armed,
    arm: setArmed,
    added(note: Note): void {
      // The filter keeps a note from showing twice if a reload brought it first.
      notes.change((list) => [...list.filter(({ id }) => id !== note.id), note]);
      notesStore.noteAdded(note, me);
      void refreshNotifications();
    },
    async changeVisibility({ id, visibility }: Note): Promise<void> {
      // A visibility missing from NEXT goes to private, the narrowest choice.
      const next = NEXT[visibility] ?? "private";
      const isSaved = await act(async () => replace(await db.setAnnotationVisibility(id, next)));
      if (isSaved) showToast(t[`vis_${next}`]);
    },
    edit({ id, body }: Note): void {
      // Editing withdraws a deletion that was asked for once, so it takes two presses again
      // afterwards.
      setArmed(null);
      edits.start(id, { body });
    },
    async saveEdit(id: Id, sent: { body: string }): Promise<void> {
      const body = sent.body.trim();
      // A text of blanks alone is never sent: it counts as saved, and the note keeps its old body.
      const isSaved = !body || (await edits.save(async () => replace(await db.updateAnnotation(id, body))));
      // Hands over the text as it was typed, not trimmed, and what was typed on meanwhile stays in
      // the field.
      if (isSaved) edits.saved(id, sent);
    },
    async remove(id: Id): Promise<void> {
      if (!(await act(() => db.removeAnnotation(id), COPY[lang].notDeleted))) return;
      // This is the remove declared above, which changes the lists; a method's name isn't in scope
      // inside its own body.
      remove(id);
      edits.forget(id);
      // Another note may have been armed while the deletion ran, and that one stays armed.
      setArmed((now) => (now === id ? null : now));
      showToast(COPY[lang].deleted);
    },
    /** Others keep seeing the note. */
    async archive(id: Id): Promise<void> {
      // The note leaves the list only after the clinic has agreed, and the undo is offered after
      // that.
      if (!(await act(() => db.dismissAnnotation(id), COPY[lang].notArchived))) return;
      remove(id);
      tellHidden(id);
    },
  };
}
