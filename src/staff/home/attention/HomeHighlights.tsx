// The clinic's shared and pinned notes in two bands: those of the last seven days, and the older ones.
import { noteBucket } from "../../../data/clinic-data/note-visibility.ts";
import { NotesUnread } from "../../staff-kit/notes/NoteMarks.tsx";
import { useClinicNotes } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { OpenProfile } from "../open-profile.ts";
import styles from "./attention.module.css";
import { HomeBand } from "./HomeBand.tsx";

/**
 * After a failed read neither band is drawn, since two empty bands would look as if there were no
 * notes.
 */
export function HomeHighlights({ onOpenProfile }: { onOpenProfile: OpenProfile }) {
  const { t } = useStaff();
  const { highlighted, state } = useClinicNotes();
  if (state === "failed") return <NotesUnread scope="home-notes" />;
  // Read once for both bands, so a note close to the limit of seven days is judged against the
  // same moment and can't land in both or in neither. It moves to the older band at the next
  // render, not by itself.
  const now = Date.now();
  return (
    <div className={styles.bands} data-role="home-bands-grid">
      {(["current", "previous"] as const).map((bucket) => (
        <HomeBand
          key={bucket}
          bandKey={bucket}
          label={t[bucket]}
          items={highlighted.filter(({ createdAt }) => noteBucket(createdAt, now) === bucket)}
          loaded={state === "loaded"}
          onOpenProfile={onOpenProfile}
        />
      ))}
    </div>
  );
}
