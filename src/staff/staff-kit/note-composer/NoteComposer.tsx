// Here staff write a note about a patient: the one whose chart is open, or, with the picker, any patient.

import { useEffect, useRef, useState } from "react";
import { NOTE_VISIBILITIES, type Note, type NoteVisibility } from "../../../data/records/chart.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { sendOnEnter } from "../../../kit/conversation/send-on-enter.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { isWritten, useDraft, useDraftReference, useDraftsOf } from "../../workspace/drafts.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { PatientPicker } from "../patient-picker/PatientPicker.tsx";
import styles from "./NoteComposer.module.css";
import { ShareWith } from "./ShareWith.tsx";

const NO_PATIENT = { en: "Pick a patient first", ar: "اختر مريضاً أولاً" };

type NoteComposerProps = {
  /** The patient, where there is no picker. */
  patientId?: string;
  showPicker?: boolean;
  /** The name of `initialPatientId` is looked up in this list. */
  patients?: Patient[];
  initialPatientId?: string;
  /** The note is saved, or waits for the network. */
  onSent?: (note: Note) => void;
};

export function NoteComposer(props: NoteComposerProps) {
  const { patientId = "", showPicker = false, patients = [], initialPatientId = "", onSent } = props;
  const { db, lang, t, showToast } = useStaff();
  const { isPhone } = usePhoneTier();
  /** The device keeps a note that was sent, so nobody has to write it again. */
  const isSending = useRef(false);
  const [text, setText] = useDraft("note", "", (text) => isWritten(text) && !isSending.current);
  const [chosenVisibility, setVisibility] = useDraft<NoteVisibility | null>("note: who sees it", null);
  /** Of the last note that was sent. The next one begins with it. */
  const [lastVisibility, setLastVisibility] = useState<NoteVisibility>("private");
  const visibility = chosenVisibility ?? lastVisibility;
  const [forReception, setForReception] = useDraft("note: for reception", false);
  const [sharedWith, setSharedWith] = useDraft<string[]>("note: shared with", []);
  const [isSharing, setSharing] = useState(sharedWith.length > 0);
  // Beside a conversation the note stays with that, whomever it is about.
  useDraftsOf(patients.find(({ id }) => id === initialPatientId));
  const { chosenId, chosen, choose } = useChosenPatient(patients, initialPatientId, text !== "");
  const staff = useClinicRead("getStaff");
  const { busy, save } = useGuardedWrite();
  const reference = useDraftReference("note: reference", text === "");
  const body = text.trim();

  async function write(about: string): Promise<void> {
    isSending.current = true;
    await save(async () => {
      const note = { patientId: about, body, visibility, forReception, sharedWith };
      const saved = await reference.save(
        note,
        ({ patientId: id, body: text, visibility: seenBy, ...options }) =>
          db.addAnnotation(id, text, seenBy, options),
        changeNote,
      );
      // In a chart that was left and opened again, somebody may have typed on meanwhile.
      setText((now) => (now === text ? "" : now));
      setLastVisibility(visibility);
      setVisibility((now) => (now === visibility ? null : now));
      setForReception(false);
      setSharedWith([]);
      setSharing(false);
      if (saved) onSent?.(saved);
    });
    isSending.current = false;
  }

  /** Text and visibility are all that can be changed later. */
  async function changeNote(id: string, changes: Partial<Pick<Note, "body" | "visibility">>) {
    const { body: text, visibility: seenBy } = changes;
    const note = seenBy ? await db.setAnnotationVisibility(id, seenBy) : null;
    return text ? db.updateAnnotation(id, text) : note;
  }

  function send(): void {
    if (busy || !body) return;
    const about = showPicker ? chosenId : patientId;
    if (about) void write(about);
    else showToast(NO_PATIENT[lang]);
  }

  return (
    <div className={styles.composer} data-note-composer="">
      {showPicker && (
        <PatientPicker
          value={chosenId}
          onPick={choose}
          onClear={() => choose(null)}
          initialPatient={chosen}
          label={t.notePatientLabel}
          showLabel={!isPhone}
          placeholder={t.searchPatients}
          inputAttr="data-note-patient"
          clearAttr="data-note-patient-clear"
          optionAttr="data-note-patient-opt"
          listboxId="note-patient-listbox"
        />
      )}
      <div className={styles.visibilities}>
        {NOTE_VISIBILITIES.map((name) => (
          <button
            key={name}
            type="button"
            aria-pressed={name === visibility}
            data-visibility={name}
            onClick={() => setVisibility(name)}
          >
            {t[`vis_${name}`]}
          </button>
        ))}
      </div>
      <div className={styles.toggles}>
        <button
          type="button"
          data-note-reception=""
          aria-pressed={forReception}
          onClick={() => setForReception(!forReception)}
        >
          <span className={styles.box} aria-hidden="true">
            {forReception && <Icon name="tick" />}
          </span>
          {t.noteForReception}
        </button>
        <button
          type="button"
          data-note-sharewith=""
          data-has-some={sharedWith.length > 0 || undefined}
          aria-expanded={isSharing}
          onClick={() => setSharing(!isSharing)}
        >
          {t.noteShareWith}
          {sharedWith.length > 0 && ` · ${sharedWith.length}`}
        </button>
      </div>
      {isSharing && (
        <ShareWith staff={staff} chosen={sharedWith} onChange={setSharedWith} isSearched={showPicker} />
      )}
      <div className={styles.writing}>
        <AutoGrowTextarea
          data-field=""
          minRows={2}
          aria-label={t.writeNote}
          placeholder={t.writeNote}
          value={text}
          dir="auto"
          // What somebody typed on now would not be sent with the note.
          readOnly={busy}
          onChange={(event) => setText(event.target.value)}
          onKeyDown={sendOnEnter(send)}
        />
        <button
          type="button"
          data-btn="solid"
          data-note-send=""
          className={styles.send}
          aria-label={t.send}
          aria-busy={busy}
          disabled={busy || !body}
          onClick={send}
        >
          <Icon name="send" />
        </button>
      </div>
    </div>
  );
}

/** The initial patient, until the person picks another or none. Begun text keeps its patient, so that it reaches no other. */
function useChosenPatient(patients: Patient[], initialId: string, hasText: boolean) {
  const [kept, keep] = useDraft<Patient | null | undefined>("note: patient", undefined);
  // No text is left of a note that was sent after its composer was closed. The next note is about the initial patient.
  const [picked, choose] = useState(hasText ? kept : undefined);
  useEffect(() => keep(hasText ? picked : undefined), [keep, hasText, picked]);
  const isInitial = picked === undefined;
  return {
    /** Known before the list is there, so that a note typed quickly beside a conversation can be sent. */
    chosenId: isInitial ? initialId : (picked?.id ?? ""),
    chosen: isInitial ? (patients.find(({ id }) => id === initialId) ?? null) : picked,
    choose,
  };
}
