// The highlighted notes of this week, or the older ones. Whether the band is open is kept on the device.
import { type CSSProperties, useState } from "react";
import { deviceStorage } from "../../../data/device-storage.ts";
import type { Note } from "../../../data/records/chart.ts";
import { fmtClock, fmtDMY } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { emptyLine } from "../../staff-kit/board/board-styles.ts";
import { OlderTag, VisibilityMark } from "../../staff-kit/notes/NoteMarks.tsx";
import { noteColor } from "../../staff-kit/notes/note-color.ts";
import { useNoteAuthors } from "../../staff-kit/notes/use-note-authors.ts";
import { useNotePatients } from "../../staff-kit/notes/use-note-patients.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import card from "../home-card.module.css";
import type { OpenProfile } from "../open-profile.ts";
import { OpenButton } from "./AttentionRow.tsx";
import styles from "./attention.module.css";
import { CloseNote } from "./CloseNote.tsx";
import { FoldingHead } from "./FoldingHead.tsx";

/**
 * The band doesn't choose its notes. It gets them already filtered and draws them in the order
 * given.
 */
type HomeBandProps = {
  bandKey: string;
  label: string;
  items: Note[];
  /**
   * False while the notes are still being read, when an empty items says nothing yet.
   */
  loaded: boolean;
  onOpenProfile: OpenProfile;
};

export function HomeBand({ bandKey, label, items, loaded, onOpenProfile }: HomeBandProps) {
  const { t } = useStaff();
  // The bandKey is part of what is stored on the device, as in "dc_home_band_current_open".
  // Renaming a band would lose the choice that people have made.
  const storageKey = `dc_home_band_${bandKey}_open`;
  // Storage is read once, when the band is mounted. Anything but "1", also no entry at all, leaves
  // it closed.
  const [isOpen, setOpen] = useState(() => deviceStorage.read(storageKey) === "1");
  // Both hooks must run on every render, so the closed band is told to them as a flag and not by
  // skipping the calls. Authors and patients are shown only in an open band.
  const authorOf = useNoteAuthors(isOpen);
  const patientOf = useNotePatients(isOpen);
  // isOpen is still the value from before the press in both lines, so an open band is stored as
  // "0" and a closed one as "1".
  const toggle = () => {
    setOpen(!isOpen);
    deviceStorage.write(storageKey, isOpen ? "0" : "1");
  };
  // The count is null until the notes are loaded, so the head doesn't claim 0 too early. The line
  // for an empty band waits for the same reason.
  return (
    <div className={card.card} data-role="home-week-band" data-band-open={isOpen ? "1" : "0"}>
      <FoldingHead
        title={label}
        count={loaded ? items.length : null}
        isOpen={isOpen}
        onToggle={toggle}
        data-role="home-band-head"
        data-band-toggle={bandKey}
      />
      {isOpen && (
        <div className={styles.bandRows} data-role="home-band-rows">
          {loaded && items.length === 0 && <p style={emptyLine}>{t.nothingHere}</p>}
          {items.map((note) => (
            <HighlightedNote
              key={note.id}
              note={note}
              author={authorOf(note)}
              patient={patientOf(note)}
              onOpenProfile={onOpenProfile}
            />
          ))}
        </div>
      )}
    </div>
  );
}

type HighlightedNoteProps = { note: Note; author: string; patient: string; onOpenProfile: OpenProfile };

/**
 * The date and the time both use the clinic's zone, not that of the device. With the clinic in
 * Baghdad, a note of 21:30 UTC on 8 March is dated 9 March, 12:30 AM.
 */
function HighlightedNote({ note, author, patient, onOpenProfile }: HighlightedNoteProps) {
  const { lang, t } = useStaff();
  const zone = useClinicZone();
  const { id, patientId, body, createdAt } = note;
  // The cast is needed because React's style type doesn't know the custom property --mark, which
  // hands the note's colour to the stylesheet.
  return (
    <article className={styles.note} style={{ "--mark": noteColor(note) } as CSSProperties} data-note-id={id}>
      <div className={styles.line}>
        <p className={styles.facts}>
          <VisibilityMark note={note} />
          <OlderTag note={note} />
          <time dateTime={createdAt}>
            {joinParts([fmtDMY(createdAt, zone), fmtClock(lang, createdAt, zone)])}
          </time>
        </p>
        <CloseNote note={note} />
      </div>
      <p className={styles.author} {...AUTO_DIR}>
        {author}
      </p>
      <p className={styles.typed} {...AUTO_DIR}>
        {body}
      </p>
      <p className={styles.patient} {...AUTO_DIR}>
        {patient}
      </p>
      <OpenButton
        label={t.openProfile}
        onClick={() => onOpenProfile(patientId, "notes")}
        data-week-band-btn=""
      />
    </article>
  );
}
