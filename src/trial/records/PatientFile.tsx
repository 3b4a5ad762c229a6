// One patient's file: everything that staff read and write about them, one section below the other.
import { useEffect, useRef } from "react";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Narrative } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { formatPhoneDisplay } from "../../data/tables/phones.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Field, Form } from "./Form.tsx";
import { Invoices } from "./Invoices.tsx";
import { Notes } from "./Notes.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { Teeth } from "./Teeth.tsx";
import { useClinicRead } from "./use-read.ts";
import { Visits } from "./Visits.tsx";

const COPY = {
  en: {
    history: "History sheet",
    save: "Save",
    fields: {
      chiefComplaint: "Complaint",
      duration: "Duration",
      presentIllness: "Present illness",
      systemsReview: "Systems review",
      pastMedicalSurgical: "Past illnesses and operations",
      drugAllergy: "Drug allergies",
      familyHistory: "Family history",
      socialHistory: "Social history",
    },
  },
  ar: {
    history: "التاريخ المرضي",
    save: "حفظ",
    fields: {
      chiefComplaint: "الشكوى",
      duration: "المدة",
      presentIllness: "المرض الحالي",
      systemsReview: "مراجعة الأجهزة",
      pastMedicalSurgical: "الأمراض والعمليات السابقة",
      drugAllergy: "حساسية الأدوية",
      familyHistory: "التاريخ العائلي",
      socialHistory: "التاريخ الاجتماعي",
    },
  },
} satisfies Record<string, { fields: Record<keyof Narrative, string> } & Record<string, unknown>>;

export function PatientFile({ id }: { id: Id }) {
  const { inLanguage } = useRecordsPage();
  const patient = useClinicRead("getPatient", id);
  const heading = useRef<HTMLHeadingElement>(null);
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
          <div className={styles.columns}>
            <Teeth patientId={id} age={patient.value.age} />
            <Notes patientId={id} />
            <Invoices patientId={id} />
            <Visits patientId={id} />
            <HistorySheet patientId={id} />
          </div>
        </>
      )}
    </>
  );
}

function HistorySheet({ patientId }: { patientId: Id }) {
  const { lang } = useRecordsPage();
  const sheet = useClinicRead("getBaseline", patientId);
  const t = COPY[lang];
  return (
    <section className={styles.card}>
      <h3>{t.history}</h3>
      <ReadState read={sheet} scope="records-history" isPart />
      {sheet.value && (
        <Form action={t.save} keeps send={(fields) => getClinicData().updateBaseline(patientId, fields)}>
          {(Object.keys(t.fields) as (keyof Narrative)[]).map((name) => (
            <Field
              key={name}
              name={name}
              label={t.fields[name]}
              value={sheet.value?.[name] ?? ""}
              lines={2}
            />
          ))}
        </Form>
      )}
    </section>
  );
}
