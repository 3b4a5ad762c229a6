// The notes that colleagues have highlighted, in one row that scrolls sideways.
import { useId } from "react";
import type { Note } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { NotesUnread, OlderTag, VisibilityMark } from "../../staff-kit/notes/NoteMarks.tsx";
import { useClinicNotes, useNotesOnReturn } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { patientName } from "../patient-name.ts";
import styles from "./HighlightedStrip.module.css";
import { useOpenNotes } from "./use-open-notes.ts";
import { useStripEdge } from "./use-strip-edge.ts";

/** All the others are in the dialog. */
const SHOWN = 12;

/**
 * A note carries only its patient's id, so the cards need patients to put a name on it.
 */
type HighlightedStripProps = { patients: Patient[]; onOpenAll: () => void };

/**
 * The heading counts all highlighted notes while the row draws at most SHOWN of them: with 15, it
 * says 15 over 12 cards. As long as the read is neither loaded nor failed, there is no count and
 * no line saying that there are none, so nobody takes an unfinished read for an answer.
 */
export function HighlightedStrip({ patients, onOpenAll }: HighlightedStripProps) {
  const { t } = useStaff();
  const { highlighted, state } = useClinicNotes();
  useNotesOnReturn();
  const titleId = useId();
  // The hook gets the ref to the list and hears of every scroll through follow; its edge is "more"
  // until the row is scrolled to its end, and "end" there. The ref is empty while the failure or
  // the line about no notes stands in place of the list, so the hook can't count on an element.
  const { row, edge, follow } = useStripEdge(highlighted.length);
  return (
    <section className={styles.strip} aria-labelledby={titleId} data-notes-highlighted-strip="">
      <header className={styles.head}>
        <h3 id={titleId}>{t.notesHighlightedTitle}</h3>
        {state === "loaded" && <span className={styles.count}>{highlighted.length}</span>}
        <button type="button" data-btn="back" onClick={onOpenAll} data-notes-subtab-open="">
          {t.notesSubtabOpen}
        </button>
      </header>
      {state === "failed" ? (
        <NotesUnread scope="chats-notes" />
      ) : state === "loaded" && highlighted.length === 0 ? (
        <p className={styles.none}>{t.noteNoHighlighted}</p>
      ) : (
        <ul
          ref={row}
          className={styles.row}
          onScroll={follow}
          data-notes-strip-scroller=""
          data-strip-edge={edge}
        >
          {highlighted.slice(0, SHOWN).map((note) => (
            <StripCard key={note.id} note={note} patients={patients} />
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * The whole card is one button. Its aria-label takes the place of everything inside it for a
 * screen reader, so the text of the note would go unheard if aria-describedby did not point back
 * to it.
 */
function StripCard({ note, patients }: { note: Note; patients: Patient[] }) {
  const { t, isAr } = useStaff();
  const openNotes = useOpenNotes();
  // Several cards are on the page at once, and each needs an id of its own for its description.
  const bodyId = useId();
  const name = patientName(patients, note.patientId, isAr);
  return (
    <li data-note-id={note.id} data-notes-strip-item="">
      <button
        type="button"
        className={styles.card}
        aria-label={`${t.chatOpenProfile}: ${name}`}
        aria-describedby={bodyId}
        onClick={() => openNotes(note.patientId)}
        data-notes-strip-open=""
      >
        <span className={styles.facts}>
          <VisibilityMark note={note} />
          <OlderTag note={note} />
        </span>
        <span id={bodyId} className={styles.body} {...AUTO_DIR}>
          {note.body}
        </span>
        <span className={styles.patient}>
          <span {...AUTO_DIR} data-notes-strip-patient="">
            {name}
          </span>
          <Icon name="go" />
        </span>
      </button>
    </li>
  );
}
