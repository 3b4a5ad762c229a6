// What a highlighted note shows beside its text, in the attention panel and in the bands.
import { isMine, noteOlderThanWeek } from "../../data/clinic-data/note-visibility.ts";
import type { Note } from "../../data/records/chart.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useSyncStatus } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./attention.module.css";
import { useClinicNotes } from "./use-clinic-notes.ts";
import { useCloseNote } from "./use-close-note.ts";

export function OlderTag({ note }: { note: Note }) {
  const { t } = useStaff();
  if (!noteOlderThanWeek(note.createdAt)) return null;
  return (
    <span className={styles.chip} data-note-older-tag="">
      {t.noteOlderTag}
    </span>
  );
}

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
      onClick={(event) => isSecondPress(event) || void close(note)}
      data-week-band-dismiss=""
      data-note-close=""
    >
      ×
    </button>
  );
}

/** Instead of an empty list when the notes could not be read. */
export function NotesUnread() {
  const { isAr } = useStaff();
  const { reload } = useClinicNotes();
  const { connectivity } = useSyncStatus();
  return (
    <ListReadState
      verdict={{ kind: connectivity === "offline" ? "offline" : "error", cached: false }}
      scope="home-notes"
      isAr={isAr}
      onRetry={reload}
      compact
    />
  );
}
