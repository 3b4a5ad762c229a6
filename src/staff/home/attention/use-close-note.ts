// Closing a highlighted note makes it private, so colleagues no longer see it. It may be the warning about a patient:
// a message says so and offers to undo it.
import { VIS_CLOSE } from "../../../data/clinic-data/note-visibility.ts";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Note } from "../../../data/records/chart.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: {
    closed: "The note is private now",
    undo: "Undo",
    notClosed: "The note could not be made private",
    notUndone: "The note could not be shared again. It is still private.",
  },
  ar: {
    closed: "أصبحت الملاحظة خاصة",
    undo: "تراجع",
    notClosed: "تعذّر جعل الملاحظة خاصة",
    notUndone: "تعذّرت إعادة مشاركة الملاحظة. ما زالت خاصة.",
  },
};

export function useCloseNote(): (note: Note) => Promise<void> {
  const { db, session, lang, showToast, showFailure } = useStaff();
  const copy = COPY[lang];
  return async ({ id, visibility }) => {
    const change = (next: Note["visibility"]) => notesStore.setVisibility(db, session.clinician.id, id, next);
    let isUndone = false;
    const closing = change(VIS_CLOSE);
    const undo = async () => {
      isUndone = true;
      if (!(await change(visibility)) && (await closing)) showFailure(copy.notUndone);
    };
    showToast(copy.closed, { label: copy.undo, run: undo });
    if (!(await closing) && !isUndone) showFailure(copy.notClosed);
  };
}
