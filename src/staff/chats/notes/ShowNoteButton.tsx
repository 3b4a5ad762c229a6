// A button by which authors change who sees their note.
import { isMine } from "../../../data/clinic-data/note-visibility.ts";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";

const COPY = {
  en: { notChanged: "The note could not be changed. It is as it was." },
  ar: { notChanged: "تعذّر تغيير الملاحظة، وبقيت كما كانت." },
};

/**
 * Whatever is not named here is collected in mark and put on the button, such as data-note-pin
 * from the dialog.
 */
type ShowNoteButtonProps = Marks & {
  note: Note;
  /**
   * What the note becomes when pressed, and not what it is now.
   */
  visibility: Note["visibility"];
  label: string;
  /**
   * Left out for a button that only goes one way. React then writes no aria-pressed, and the
   * button isn't announced as a toggle.
   */
  isPressed?: boolean;
};

export function ShowNoteButton({ note, visibility, label, isPressed, ...mark }: ShowNoteButtonProps) {
  const { db, session, lang, showFailure, closeFailure } = useStaff();
  // Callers can place the button on any note, since it draws nothing for somebody else's.
  if (!isMine(note, session.clinician.id)) return null;
  const change = async () => {
    closeFailure();
    // Nothing is changed here beforehand, so after a failure label and pressed state still fit the
    // note.
    const isChanged = await notesStore.setVisibility(db, session.clinician.id, note.id, visibility);
    if (!isChanged) showFailure(COPY[lang].notChanged);
  };
  return (
    <button
      type="button"
      aria-pressed={isPressed}
      // Pinning moves a note, and another one may lie under the second click.
      onClick={(event) => isSecondPress(event) || void change()}
      {...mark}
    >
      {label}
    </button>
  );
}
