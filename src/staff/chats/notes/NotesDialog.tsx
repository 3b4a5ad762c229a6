// The clinic's notes of the last 12 months, and all that are pinned. Their authors can pin and delete them; everybody else can hide them from their own screens.
import { useState } from "react";
import { sortHighlighted, VIS_HIGHLIGHT, VIS_PIN } from "../../../data/clinic-data/note-visibility.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { ShowMore } from "../../../kit/capped-list/ShowMore.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { NotesUnread } from "../../staff-kit/notes/NoteMarks.tsx";
import { useClinicNotes } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useNoteAuthors } from "../../staff-kit/notes/use-note-authors.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NoteCard } from "./NoteCard.tsx";
import styles from "./NotesDialog.module.css";
import { ShowNoteButton } from "./ShowNoteButton.tsx";

/**
 * Both the number shown at first and the number that each press adds.
 */
const STEP = 40;

/**
 * Shown only under the last loaded note. While some are still held back, the reader is offered
 * those first.
 */
const COPY = {
  en: { earlier: "Notes from more than a year ago are in the patients’ profiles." },
  ar: { earlier: "الملاحظات التي مضى عليها أكثر من سنة تجدها في ملفات المرضى." },
};

type NotesDialogProps = { patients: Patient[]; onClose: () => void };

/**
 * Sorting comes before the cut to size, so a highlighted note from far down the list can still
 * reach the first page. The other order would sort only the notes that happen to be among the
 * first 40.
 */
export function NotesDialog({ patients, onClose }: NotesDialogProps) {
  const { t, lang, isAr } = useStaff();
  const { notes, state } = useClinicNotes();
  const authorOf = useNoteAuthors(true);
  // Lives as long as the dialog is mounted, so a dialog that is opened anew starts with the first
  // step again. It may grow past the number of notes, which slice allows.
  const [size, setSize] = useState(STEP);
  // Below zero when everything fits: 10 notes give -30, and 50 give 10. That is why the closing
  // line tests for zero or less and not for zero.
  const hidden = notes.length - size;
  return (
    <Layer kind="dialog" className={styles.panel} onClose={onClose} data-notes-subtab="">
      <LayerFrame
        title={t.notesSubtabTitle}
        close={{ "aria-label": t.alertClose, "data-notes-subtab-close": "" }}
      >
        {state === "failed" && <NotesUnread scope="chats-notes-dialog" />}
        {state === "loaded" && notes.length === 0 && <p className={styles.none}>{t.chatNoNotes}</p>}
        <ul className={styles.grid} data-notes-subtab-grid="">
          {sortHighlighted(notes)
            .slice(0, size)
            .map((note) => {
              // Decides what the one button offers. A pinned note goes back to highlighted, and
              // every other note becomes pinned, so a private note that is pinned and then
              // unpinned ends up highlighted and not private again. The label and the pressed
              // state follow the same test and have to change together with the target.
              const isPinned = note.visibility === VIS_PIN;
              return (
                <NoteCard
                  key={note.id}
                  note={note}
                  author={authorOf(note)}
                  patients={patients}
                  openMark={{ "data-week-band-btn": "" }}
                  removeMark={{ "data-note-dismiss": "" }}
                >
                  <ShowNoteButton
                    note={note}
                    visibility={isPinned ? VIS_HIGHLIGHT : VIS_PIN}
                    label={isPinned ? t.noteUnpinKeep : t.notePinKeep}
                    isPressed={isPinned}
                    data-note-pin=""
                  />
                </NoteCard>
              );
            })}
        </ul>
        <ShowMore hidden={hidden} label={`+${hidden}`} isAr={isAr} onClick={() => setSize(size + STEP)} />
        {state === "loaded" && hidden <= 0 && <p className={styles.none}>{COPY[lang].earlier}</p>}
      </LayerFrame>
    </Layer>
  );
}
