// What notes show beside their text, on every screen.
import type { CSSProperties } from "react";
import { noteOlderThanWeek } from "../../../data/clinic-data/note-visibility.ts";
import type { Note } from "../../../data/records/chart.ts";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { useSyncStatus } from "../../workspace/reads/use-sync-status.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./NoteMarks.module.css";
import { noteColor } from "./note-color.ts";
import { useClinicNotes } from "./use-clinic-notes.ts";

/** Who sees the note. */
export function VisibilityMark({ note }: { note: Note }) {
  const { t } = useStaff();
  return (
    <b className={styles.visibility} style={{ "--mark": noteColor(note) } as CSSProperties}>
      <i />
      {t[`vis_${note.visibility}`]}
    </b>
  );
}

export function OlderTag({ note }: { note: Note }) {
  const { t } = useStaff();
  if (!noteOlderThanWeek(note.createdAt)) return null;
  return (
    <span className={styles.chip} data-note-older-tag="">
      {t.noteOlderTag}
    </span>
  );
}

/** Instead of an empty list when the notes could not be read. `scope` names the list in the data attributes. */
export function NotesUnread({ scope }: { scope: string }) {
  const { isAr } = useStaff();
  const { reload } = useClinicNotes();
  const { connectivity } = useSyncStatus();
  return (
    <ListReadState
      verdict={{ kind: connectivity === "offline" ? "offline" : "error", cached: false }}
      scope={scope}
      isAr={isAr}
      onRetry={reload}
      compact
    />
  );
}
