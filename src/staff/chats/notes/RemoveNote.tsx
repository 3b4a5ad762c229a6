// The author deletes a note for the whole clinic, after a question. Everybody else only hides it from their own screens.
import { useState } from "react";
import { isMine } from "../../../data/clinic-data/note-visibility.ts";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Marks } from "../../../kit/marks.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { useShowAgain } from "../../staff-kit/notes/use-show-again.ts";
import { DeleteQuestion } from "../../staff-kit/sections/DeleteQuestion.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./NoteCard.module.css";

/**
 * Deleting and hiding end in the same call to the store. Whether the note is one's own decides
 * here only if a question comes first and which message follows.
 */
export function RemoveNote({ note, mark }: { note: Note; mark: Marks }) {
  const { db, session, t, showToast, showFailure, closeFailure } = useStaff();
  const [isAsking, setAsking] = useState(false);
  const { busy, run } = useOneWrite();
  // Belongs to the author's button, which is still there when the question closes after a no or a
  // failure.
  const opener = useFocusBack(isAsking);
  // Says that the note is hidden and offers to undo that, for which it needs the id. A deleted
  // note gets a plain message instead.
  const tellHidden = useShowAgain();
  const isOwn = isMine(note, session.clinician.id);

  const removeIt = () =>
    run(async () => {
      // Takes away the message of an earlier attempt, which would otherwise still stand there when
      // this one succeeds.
      closeFailure();
      // A refused write comes back as a false result and not as an exception, so the branches
      // below cover both outcomes.
      const isRemoved = await notesStore.dismissNote(db, session.clinician.id, note.id);
      if (isRemoved && isOwn) showToast(t.noteDeleted);
      else if (isRemoved) tellHidden(note.id);
      else showFailure(isOwn ? t.noteDeleteFailed : t.noteHideFailed);
      // Closes the question after a failure too, so the author has to press the delete button
      // again for another try. For somebody who hides a note it was never open.
      setAsking(false);
    });

  // Hiding can be undone, so it goes ahead at the first press.
  if (!isOwn) {
    return (
      <button
        type="button"
        title={t.noteHideWarn}
        aria-busy={busy}
        disabled={busy}
        // The next note moves up to where this one was.
        onClick={(event) => isSecondPress(event) || void removeIt()}
        data-ann-owner="0"
        {...mark}
      >
        {busy ? "…" : t.noteHideMine}
      </button>
    );
  }
  return (
    <>
      <button
        ref={opener}
        type="button"
        className={styles.delete}
        title={t.noteDeleteWarn}
        aria-expanded={isAsking}
        disabled={busy}
        onClick={() => setAsking(!isAsking)}
        data-ann-owner="1"
        {...mark}
      >
        {t.noteDelete}
      </button>
      {isAsking && (
        <div className={styles.question} data-note-delete-confirm="">
          <DeleteQuestion
            question={t.noteDeleteWarn}
            busy={busy}
            yesMarks={{ "data-note-delete-yes": "" }}
            noMarks={{ "data-note-delete-cancel": "" }}
            onYes={() => void removeIt()}
            onNo={() => setAsking(false)}
          />
        </div>
      )}
    </>
  );
}
