// One note, as the panel and the dialog show it: whom it is about, what it says, who wrote it, and what can be done with
// it.
import type { ReactNode } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Note } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtClock, fmtDMY } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import type { Marks } from "../../../kit/marks.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { OlderTag, VisibilityMark } from "../../staff-kit/notes/NoteMarks.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { patientName } from "../patient-name.ts";
import styles from "./NoteCard.module.css";
import { RemoveNote } from "./RemoveNote.tsx";
import { useOpenNotes } from "./use-open-notes.ts";

type NoteCardProps = {
  note: Note;
  /**
   * Worked out by the caller, because the name may have to come from the staff list rather than
   * from the note.
   */
  author: string;
  patients: Patient[];
  /**
   * Attributes for the button that opens the profile. The panel and the dialog pass different
   * ones, which tells their otherwise equal cards apart.
   */
  openMark: Marks;
  removeMark: Marks;
  /** The button that changes who sees the note. Like the one that removes it, it needs a note that the clinic has. */
  children?: ReactNode;
};

/**
 * A note with a pending id shows that it waits in place of both the children and the remove
 * button. Opening the profile stays possible, as that needs the patient's id and not the note's.
 */
export function NoteCard({ note, author, patients, openMark, removeMark, children }: NoteCardProps) {
  const { t, lang, isAr } = useStaff();
  // Date and clock have to get the same zone. At 22:30 UTC it is already 01:30 of the next day in
  // UTC+3, so with two zones a note could show the day of one beside the hour of the other.
  const zone = useClinicZone();
  const openNotes = useOpenNotes();
  // Only the length of sharedWith is shown: three entries give a chip ending in 3, and an empty
  // list gives no chip. It has to be a list even when nobody is in it.
  const { patientId, body, createdAt, forReception, sharedWith } = note;
  return (
    <li className={styles.card} data-note-id={note.id}>
      <p className={styles.facts}>
        <strong className={styles.patient} {...AUTO_DIR}>
          {patientName(patients, patientId, isAr)}
        </strong>
        <VisibilityMark note={note} />
      </p>
      <p className={styles.body} {...AUTO_DIR}>
        {body}
      </p>
      <p className={styles.facts}>
        <span {...AUTO_DIR}>{author}</span>
        <time dateTime={createdAt}>
          {joinParts([fmtDMY(createdAt, zone), fmtClock(lang, createdAt, zone)])}
        </time>
        <OlderTag note={note} />
        {forReception && <span className={styles.info}>{t.noteForReception}</span>}
        {sharedWith.length > 0 && (
          <span className={styles.accent}>
            {t.chatSharedChip} · {sharedWith.length}
          </span>
        )}
      </p>
      <div className={styles.actions}>
        <button type="button" onClick={() => openNotes(patientId)} {...openMark}>
          {t.openProfile}
        </button>
        {isPendingId(note.id) ? (
          <span className={styles.waiting}>{t.resWaitingSync}</span>
        ) : (
          <>
            {children}
            <RemoveNote note={note} mark={removeMark} />
          </>
        )}
      </div>
    </li>
  );
}
