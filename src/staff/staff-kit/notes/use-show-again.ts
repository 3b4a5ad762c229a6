// Says that a note is hidden from the person's own screens, with a button that takes it back.
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Id } from "../../../data/records/session.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { UNDO } from "../../workspace/undo.ts";

const COPY = {
  en: { failed: "Could not show the note again" },
  ar: { failed: "تعذّر إظهار الملاحظة من جديد" },
};

export function useShowAgain(onShown?: (note: Note) => void): (noteId: Id) => void {
  const { db, session, lang, t, showToast, showFailure } = useStaff();
  const showAgain = async (noteId: Id) => {
    const note = await notesStore.showAgain(db, session.clinician.id, noteId);
    if (note) onShown?.(note);
    else showFailure(COPY[lang].failed);
  };
  return (noteId) => showToast(t.noteHidden, { label: UNDO[lang], run: () => void showAgain(noteId) });
}
