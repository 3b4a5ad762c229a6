// Where a note about any patient is written, and the newest notes under it.
import { type ReactNode, useEffect, useRef } from "react";
import { isHighlighted, VIS_HIGHLIGHT } from "../../../data/clinic-data/note-visibility.ts";
import { notesStore } from "../../../data/clinic-data/notes-store.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { NoteComposer } from "../../staff-kit/note-composer/NoteComposer.tsx";
import { NotesUnread } from "../../staff-kit/notes/NoteMarks.tsx";
import { useClinicNotes } from "../../staff-kit/notes/use-clinic-notes.ts";
import { useNoteAuthors } from "../../staff-kit/notes/use-note-authors.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { NoteCard } from "./NoteCard.tsx";
import styles from "./NotePanel.module.css";
import { ShowNoteButton } from "./ShowNoteButton.tsx";

/** The notes below don't show it to a receptionist, unless it is for the reception. */
const COPY = { en: { saved: "Note saved" }, ar: { saved: "حُفظت الملاحظة" } };

/** All the others are in the dialog. */
const SHOWN = 60;

type NotePanelProps = {
  /**
   * Used twice: for the picker in the composer, and for the names on the cards.
   */
  patients: Patient[];
  /** Whose conversation is open, or empty. */
  patientId: Id | "";
  /**
   * The panel doesn't hide itself. It is gone once the parent stops rendering it.
   */
  onClose: () => void;
  /** Over the notes. */
  children?: ReactNode;
};

/**
 * The id of the patient is both the key of the DraftKeeper and part of the draft's name. Going
 * from "ali" to "sara" therefore mounts a new composer under "chat-note:sara", which is also how
 * the new initialPatientId takes effect. Without the key, the same composer would stay with its
 * text and its chosen patient.
 */
export function NotePanel({ patients, patientId, onClose, children }: NotePanelProps) {
  const { t, lang, role, session, refreshNotifications, showToast } = useStaff();
  // The list below is drawn in every state, so notes that are already held stay visible beside a
  // failure. The line about no notes waits for "loaded", since an empty list proves nothing before
  // that.
  const { notes, state } = useClinicNotes();
  const authorOf = useNoteAuthors(true);
  const panel = useRef<HTMLElement>(null);
  // Runs once, when the panel opens, and not when the conversation beside it changes. The section
  // can take the focus only because of its tabIndex of -1.
  useEffect(() => panel.current?.focus({ preventScroll: true }), []);
  // Filtered before the list is cut to SHOWN. The other way round, 60 recent notes for others
  // would leave a receptionist with an empty list although older ones are meant for the reception.
  const seen = role === "receptionist" ? notes.filter(({ forReception }) => forReception) : notes;
  return (
    <section
      ref={panel}
      tabIndex={-1}
      className={styles.panel}
      aria-label={t.noteComposeTitle}
      data-chats-note-panel=""
    >
      <header className={styles.head}>
        <h3 data-chats-note-panel-title="">{t.noteComposeTitle}</h3>
        <button type="button" data-btn="back" onClick={onClose} data-chats-note-close="">
          {t.chatCloseNote}
        </button>
      </header>
      {/* What is begun beside one conversation stays there, and reaches no other patient. */}
      <DraftKeeper key={patientId} name={`chat-note:${patientId}`} placeOf={() => 0}>
        <NoteComposer
          showPicker
          patients={patients}
          initialPatientId={patientId}
          onSent={(note) => {
            // Puts the answered note into the store, from which the lists here and in the strip
            // are drawn, so it appears without another read. This can run after the panel has been
            // closed, which is why it touches no state of the panel.
            notesStore.noteAdded(note, session.clinician.id);
            showToast(COPY[lang].saved);
            // Nobody waits for this, as the note is saved already.
            void refreshNotifications();
          }}
        />
      </DraftKeeper>
      <h4>{t.noteAllTitle}</h4>
      {children}
      {state === "failed" && <NotesUnread scope="chats-notes-feed" />}
      {state === "loaded" && seen.length === 0 && <p className={styles.none}>{t.chatNoNotes}</p>}
      <ul className={styles.feed} data-chats-notes-feed="">
        {seen.slice(0, SHOWN).map((note) => (
          <NoteCard
            key={note.id}
            note={note}
            author={authorOf(note)}
            patients={patients}
            openMark={{ "data-chats-note-open": "" }}
            removeMark={{ "data-chats-note-dismiss": "" }}
          >
            {!isHighlighted(note) && (
              <ShowNoteButton
                note={note}
                visibility={VIS_HIGHLIGHT}
                label={t.noteHighlight}
                data-note-highlight=""
              />
            )}
          </NoteCard>
        ))}
      </ul>
    </section>
  );
}
