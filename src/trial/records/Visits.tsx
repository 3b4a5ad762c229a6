// The patient's visits, each with what was done on it and what it costs.
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { MxItem } from "../../data/records/billing.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id } from "../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { fmtMoney } from "../../data/tables/money.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Choice, Field, Form, useWrite } from "./Form.tsx";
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
    kind: "Kind",
    procedure: "Treatment",
    drug: "Drug",
    name: "What was done or given",
    cost: "Cost in thousands of dinars",
    addItem: "Add to the visit",
    remove: "Remove",
  },
  ar: {
    title: "الزيارات",
    none: "لا توجد زيارات بعد.",
    complaint: "شكوى زيارة جديدة",
    addVisit: "إضافة زيارة",
    kind: "النوع",
    procedure: "علاج",
    drug: "دواء",
    name: "ما أُجري أو صُرف",
    cost: "الكلفة بآلاف الدنانير",
    addItem: "إضافة إلى الزيارة",
    remove: "حذف",
  },
};

export function Visits({ patientId }: { patientId: Id }) {
  const { lang, session } = useRecordsPage();
  const visits = useClinicRead("getVisits", patientId);
  const ledger = useClinicRead("getMx", patientId);
  const t = COPY[lang];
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
      {visits.value?.map((visit) => {
        const { procedures = [], drugs = [] } = ledger.value?.[visit.id] ?? {};
        return <VisitCard key={visit.id} visit={visit} items={[...procedures, ...drugs]} />;
      })}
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

function VisitCard({ visit, items }: { visit: Visit; items: MxItem[] }) {
  const { lang, zone } = useRecordsPage();
  const { write, isBusy, problem } = useWrite();
  const t = COPY[lang];
  return (
    <article className={styles.part}>
      <h4>
        <bdi>{fmtDateTimeInTz(visit.visitDate || visit.createdAt, zone)}</bdi>
      </h4>
      <p {...AUTO_DIR}>{visit.chiefComplaint}</p>
      <ul className={styles.list}>
        {items.map(({ id, name, cost }) => (
          <li key={id} className={styles.row}>
            <bdi>{name}</bdi>
            <span>{fmtMoney(lang, cost)}</span>
            <button
              type="button"
              data-btn="back"
              disabled={isBusy}
              aria-label={`${t.remove}: ${name}`}
              onClick={() => write(() => getClinicData().removeMxItem(id))}
            >
              {t.remove}
            </button>
          </li>
        ))}
      </ul>
      {problem}
      <details>
        <summary>{t.addItem}</summary>
        <Form
          action={t.addItem}
          send={({ kind, name = "", cost }, reference) =>
            reference.save(
              {
                kind: kind === "drug" ? ("drug" as const) : ("procedure" as const),
                name,
                cost: Number(cost),
              },
              ({ kind: kindOf, ...fields }) => getClinicData().addMxItem(visit.id, kindOf, fields),
              getClinicData().updateMxItem,
            )
          }
        >
          <Choice
            label={t.kind}
            name="kind"
            options={[
              ["procedure", t.procedure],
              ["drug", t.drug],
            ]}
          />
          <Field label={t.name} name="name" required />
          <Field label={t.cost} name="cost" type="number" min={0} step="any" required />
        </Form>
      </details>
    </article>
  );
}
