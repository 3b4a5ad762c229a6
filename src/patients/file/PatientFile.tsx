// One patient: name and facts, then the history sheet.
import { useLayoutEffect } from "react";
import type { Id } from "../../data/records/session.ts";
import { profileScrollTo } from "../profile-scroll.ts";
import { FileUnavailable } from "./FileUnavailable.tsx";
import { HistorySheet } from "./HistorySheet.tsx";
import styles from "./PatientFile.module.css";
import { PatientHeader, PatientHeaderSkeleton } from "./PatientHeader.tsx";
import { usePatientFile } from "./use-patient-file.ts";

export function PatientFile({ patientId }: { patientId: Id }) {
  const { patient, sheet, failure, retry } = usePatientFile(patientId);
  // The layout takes the list and a file for one screen, so it keeps the list's scroll position.
  useLayoutEffect(() => profileScrollTo(0), []);

  const unavailable = failure && <FileUnavailable failure={failure} retry={retry} />;
  if (failure && failure !== "no sheet") return unavailable;
  return (
    <article className={styles.file} data-role="profile-root">
      {patient ? <PatientHeader patient={patient} /> : <PatientHeaderSkeleton />}
      {unavailable ?? <HistorySheet sheet={sheet} />}
    </article>
  );
}
