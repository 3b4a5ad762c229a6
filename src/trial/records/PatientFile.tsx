// One patient's file: who they are, and their notes.
import { useEffect, useRef } from "react";
import type { Id } from "../../data/records/session.ts";
import { formatPhoneDisplay } from "../../data/tables/phones.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Notes } from "./Notes.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

/**
 * Nothing but the read's state is shown until the patient is there, so Notes starts its own read
 * only after this one has a value.
 */
export function PatientFile({ id }: { id: Id }) {
  const { inLanguage } = useRecordsPage();
  const patient = useClinicRead("getPatient", id);
  // The heading has tabIndex -1, so a script can focus it without making it a stop for the Tab
  // key.
  const heading = useRef<HTMLHeadingElement>(null);
  // The effect depends on this boolean and not on the patient, as a repeated read may bring a new
  // object. Focus would otherwise jump to the heading while someone is typing a note.
  const isOpen = Boolean(patient.value);
  useEffect(() => {
    if (isOpen) heading.current?.focus();
  }, [isOpen]);

  return (
    <>
      <ReadState read={patient} scope="records-patient" />
      {patient.value && (
        <>
          <header className={styles.title}>
            <h2 ref={heading} tabIndex={-1} {...AUTO_DIR}>
              {inLanguage(patient.value.fullName, patient.value.fullNameAr)}
            </h2>
            <bdi dir="ltr">{formatPhoneDisplay(patient.value.mobilePhone)}</bdi>
          </header>
          <Notes patientId={id} />
        </>
      )}
    </>
  );
}
