// What the staff write to each other about a patient.
import { flushSync } from "react-dom";
import { doneNotes } from "../../../../data/clinic-data/note-alerts.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { NoteComposer } from "../../../staff-kit/note-composer/NoteComposer.tsx";
import { useNoteAuthors } from "../../../staff-kit/notes/use-note-authors.ts";
import badge from "../../../staff-kit/sections/badge.module.css";
import { EmptySectionAdd } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { SectionCard, type SectionFold } from "../../../staff-kit/sections/SectionCard.tsx";
import { useDraft, useDrafts } from "../../../workspace/drafts.tsx";
import { useNotifications, useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { NoteRow } from "./NoteRow.tsx";
import styles from "./NotesCard.module.css";
import { useNoteChanges } from "./use-note-changes.ts";

/**
 * {n} is replaced with the count when the warning is shown, so it must stay in both sentences.
 */
const COPY = {
  en: {
    unknownDone:
      "{n} “done” mark(s) could not be relinked to a note — a note showing no “Done ✓” may still have been completed.",
  },
  ar: {
    unknownDone: "تعذّرت إعادة ربط {n} من علامات «تم» بملاحظاتها — قد تكون ملاحظة بلا شارة «تم ✓» منجزة فعلاً.",
  },
};

/**
 * Shows either the add button alone or the full card with rows and composer. The changes, the
 * authors and the done marks are worked out once here and handed to the rows.
 */
export function NotesCard(fold: SectionFold) {
  const { t, lang } = useStaff();
  const { patientId, records } = useChart();
  const { notifications } = useNotifications();
  const changes = useNoteChanges();
  const authorOf = useNoteAuthors(fold.open);
  // Becomes true when the add button is pressed, and from then on the composer shows although
  // there are no notes.
  const [isBegun, setBegun] = useDraft("first note is begun", false);
  // The last note may be deleted while somebody writes the next one.
  const isWriting = useDrafts(({ note }) => note !== undefined);
  // Undefined until a read has succeeded, so an empty list means that there really are none.
  const notes = records.notes.last;
  // Gives the ids of the notes to mark, and the number of marks that fit no note.
  const done = doneNotes(notifications);
  // The header, which unfolds the section, takes the place of this button while it is folded.
  const addButton = useFocusBack(!fold.open);

  // While notes is undefined the comparison fails, so a pending or failed read shows the card and
  // not an offer to add. A folded section keeps its header, with a 0 as badge.
  if (fold.open && notes?.length === 0 && !isBegun && !isWriting) {
    return (
      <EmptySectionAdd
        ref={addButton}
        sectionId="notes"
        role="empty-add-notes"
        label={t.emptyAddNote}
        onClick={() => {
          // The composer must be in the page before the next line looks for its textarea. With an
          // ordinary state update it wouldn't be rendered yet, and the focus would silently be
          // skipped.
          flushSync(() => setBegun(true));
          document.querySelector<HTMLElement>("[data-note-composer] textarea")?.focus();
        }}
      />
    );
  }
  return (
    <SectionCard
      {...fold}
      title={t.notesQueries}
      badge={notes && <span className={badge.count}>{notes.length}</span>}
      more={
        fold.open &&
        done.unknown > 0 && (
          <p className={styles.warning} data-note-unrelinked={done.unknown}>
            {COPY[lang].unknownDone.replace("{n}", `${done.unknown}`)}
          </p>
        )
      }
      reads={[records.notes]}
      data-role="notes-card"
    >
      <div className={styles.feed} data-notes-feed="">
        {notes?.map((note) => (
          <NoteRow
            key={note.id}
            note={note}
            author={authorOf(note)}
            isDone={done.ids.has(note.id)}
            changes={changes}
          />
        ))}
      </div>
      <NoteComposer patientId={patientId} onSent={changes.added} />
    </SectionCard>
  );
}
