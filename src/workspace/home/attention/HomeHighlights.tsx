// The shared and pinned notes of the clinic, those of the last week apart.
import type { Note } from "../../../data/records/chart.ts";
import { noteBucket } from "../../../data/sources/note-visibility.ts";
import { useStaff } from "../../staff-context.tsx";
import type { OpenProfile } from "../open-profile.ts";
import styles from "./attention.module.css";
import { HomeBand } from "./HomeBand.tsx";
import { NotesUnread } from "./NoteMarks.tsx";
import { useClinicNotes } from "./use-clinic-notes.ts";

/**
 * A failed read shows a notice instead of the bands, since empty bands would look as if there were
 * no notes. While the notes are still being read the bands do stand, with `loaded` false.
 */
export function HomeHighlights({ onOpenProfile }: { onOpenProfile: OpenProfile }) {
  const { highlighted, state } = useClinicNotes();
  if (state === "failed") return <NotesUnread />;
  return <HomeHighlightBands notes={highlighted} loaded={state === "loaded"} onOpenProfile={onOpenProfile} />;
}

type HomeHighlightBandsProps = { notes: Note[]; loaded: boolean; onOpenProfile: OpenProfile };

function HomeHighlightBands({ notes, ...rest }: HomeHighlightBandsProps) {
  const { t } = useStaff();
  // Read once for both bands. With two readings, a note just at the border could land in both of
  // them or in neither.
  const now = Date.now();
  return (
    <div className={styles.bands} data-role="home-bands-grid">
      {(["current", "previous"] as const).map((bucket) => (
        <HomeBand
          key={bucket}
          {...rest}
          bandKey={bucket}
          label={t[bucket]}
          items={notes.filter(({ createdAt }) => noteBucket(createdAt, now) === bucket)}
        />
      ))}
    </div>
  );
}
