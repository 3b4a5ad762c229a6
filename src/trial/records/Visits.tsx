// The patient's visits.
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Id } from "../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Field, Form } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

const COPY = {
  en: {
    title: "Visits",
    none: "No visits yet.",
    complaint: "Complaint of a new visit",
    addVisit: "Add visit",
  },
  ar: {
    title: "الزيارات",
    none: "لا توجد زيارات بعد.",
    complaint: "شكوى زيارة جديدة",
    addVisit: "إضافة زيارة",
  },
};

/**
 * Lists the visits in the order they were read, with a form for a new one below.
 */
export function Visits({ patientId }: { patientId: Id }) {
  // The zone is the clinic's, so a visit shows the clinic's time on whatever device it is read:
  // 22:30 UTC appears as 01:30 of the next day at UTC+3.
  const { lang, session, zone } = useRecordsPage();
  const visits = useClinicRead("getVisits", patientId);
  const t = COPY[lang];
  // The clinician is whoever is signed in, and the date is the moment of this call, not of opening
  // the page. What was typed is spread last and, by its type, holds only the complaint. The form
  // hands this function to reference.save together with updateVisit.
  const addVisit = (typed: { chiefComplaint: string }) =>
    getClinicData().addVisit(patientId, {
      visitType: "new_category",
      clinicianId: session.clinician.id,
      visitDate: new Date().toISOString(),
      ...typed,
    });
  return (
    <section className={styles.card}>
      <h3>{t.title}</h3>
      <ReadState read={visits} scope="records-visits" isPart empty={t.none} />
      {visits.value?.map(({ id, visitDate, createdAt, chiefComplaint }) => (
        <article key={id} className={styles.part}>
          <h4>
            <bdi>{fmtDateTimeInTz(visitDate || createdAt, zone)}</bdi>
          </h4>
          <p {...AUTO_DIR}>{chiefComplaint}</p>
        </article>
      ))}
      <Form
        action={t.addVisit}
        send={({ complaint = "" }, reference) =>
          reference.save({ chiefComplaint: complaint }, addVisit, getClinicData().updateVisit)
        }
      >
        <Field label={t.complaint} name="complaint" required />
      </Form>
    </section>
  );
}
