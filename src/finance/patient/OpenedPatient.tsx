// The patient who is being billed. Everything here belongs to this one patient and is made anew for the next: late answers
// find nobody else, and what is half typed is there again when the patient is.
import { useEffect } from "react";
import type { Patient } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { onReturn } from "../../kit/on-return.ts";
import { notifyLedgerChanged } from "../../staff-kit/ledger/notify-ledger-changed.ts";
import { useLastingFile } from "../../staff-kit/use-lasting-file.ts";
import { DraftKeeper } from "../../workspace/drafts.tsx";
import { keyOfRead, reloadAnswersTo, useClinicRead } from "../../workspace/reads/use-read.ts";
import { IntakeCard } from "./IntakeCard.tsx";
import { LedgerCard } from "./LedgerCard.tsx";
import styles from "./OpenedPatient.module.css";
import { PatientHeader } from "./PatientHeader.tsx";

const SHOWN = ["getPatient", "getBaseline", "getVisits", "getMx"] as const;

type OpenedPatientProps = {
  patientId: Id;
  /** As the list has just shown them. */
  listed?: Patient;
  onBack: () => void;
};

export const OpenedPatient = (props: OpenedPatientProps) => (
  <DraftKeeper
    key={useLastingFile(props.patientId)}
    name={`finance:${props.patientId}`}
    placeOf={() => scrollY}
  >
    <Cards {...props} />
  </DraftKeeper>
);

function Cards({ patientId, listed, onBack }: OpenedPatientProps) {
  const patient = useClinicRead("getPatient", patientId);
  const ledger = {
    patientId,
    visits: useClinicRead("getVisits", patientId),
    mx: useClinicRead("getMx", patientId),
  };
  // The dentist may have written charges while this page was in the background.
  useEffect(
    () =>
      onReturn(() => {
        for (const name of SHOWN) reloadAnswersTo(keyOfRead(name, patientId));
        notifyLedgerChanged(patientId);
      }),
    [patientId],
  );
  return (
    <div className={styles.cards}>
      <PatientHeader {...{ patient, listed, ledger, onBack }} />
      <IntakeCard patientId={patientId} patient={patient} />
      <LedgerCard ledger={ledger} />
    </div>
  );
}
