/*
 * Draws a cross that hands the note to `useCloseNote`, and draws nothing unless `isMine` accepts
 * the note for the clinician of the session. Both hooks run before that check, because React needs
 * them on each render, whoever wrote the note.
 */
import { isMine } from "../../../data/clinic-data/note-visibility.ts";
import type { Note } from "../../../data/records/chart.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./attention.module.css";
import { useCloseNote } from "./use-close-note.ts";

/** Takes a note off the highlights. Only for the person who wrote it. */
export function CloseNote({ note }: { note: Note }) {
  const { session, t } = useStaff();
  const close = useCloseNote();
  if (!isMine(note, session.clinician.id)) return null;
  return (
    <button
      type="button"
      className={styles.dismiss}
      aria-label={t.alertClose}
      title={t.alertClose}
      onClick={() => void close(note)}
      data-week-band-dismiss=""
      data-note-close=""
    >
      <Icon name="cross" />
    </button>
  );
}
