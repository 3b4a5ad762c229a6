// The patient who is being billed. Everything here belongs to this one patient and is made anew for the next: late answers
// find nobody else, and what is half typed is there again when the patient is.
import { useEffect } from "react";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { watchServerId } from "../../../data/offline/server-id.ts";
import { moveMemory } from "../../../data/page-memory.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { keepTypedPlace } from "../../../kit/keep-typed-place.ts";
import { useLastingFile } from "../../staff-kit/use-lasting-file.ts";
import { DraftKeeper, useDraftsOf } from "../../workspace/drafts.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { IntakeCard } from "./IntakeCard.tsx";
import { LedgerCard } from "./LedgerCard.tsx";
import styles from "./OpenedPatient.module.css";
import { isMissing, PatientHeader } from "./PatientHeader.tsx";

type OpenedPatientProps = {
  patientId: Id;
  /** As the list has just shown them. */
  listed?: Patient;
  onBack: () => void;
};

const draftName = (patientId: Id) => `finance:${patientId}`;

export function OpenedPatient(props: OpenedPatientProps) {
  const { patientId } = props;
  useEffect(() => {
    // Goes on when another patient is opened, so that what is half typed is found under the new id.
    if (isPendingId(patientId)) {
      watchServerId(patientId, (id) => moveMemory(draftName(patientId), draftName(id)));
    }
  }, [patientId]);
  return (
    <DraftKeeper key={useLastingFile(patientId)} name={draftName(patientId)} placeOf={() => scrollY}>
      <Cards {...props} />
    </DraftKeeper>
  );
}

function Cards({ patientId, listed, onBack }: OpenedPatientProps) {
  const patient = useClinicRead("getPatient", patientId);
  useDraftsOf(patient.value ?? listed);
  const ledger = {
    patientId,
    patient,
    baseline: useClinicRead("getBaseline", patientId),
    visits: useClinicRead("getVisits", patientId),
    mx: useClinicRead("getMx", patientId),
  };
  return (
    <div ref={keepTypedPlace} className={styles.cards}>
      <PatientHeader {...{ patient, listed, ledger, onBack }} />
      {!isMissing(patient) && (
        <>
          <IntakeCard {...ledger} />
          <LedgerCard ledger={ledger} />
        </>
      )}
    </div>
  );
}
