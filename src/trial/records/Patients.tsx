// The clinic's patients: looked for, listed, and added.
import { useEffect, useState } from "react";
import { Link } from "wouter";
import { getClinicData } from "../../data/clinic-data/clinic-data.ts";
import { addPatientDurable } from "../../data/clinic-data/durable-writes.ts";
import type { NewPatient, Patient } from "../../data/records/patients.ts";
import { formatPhoneDisplay } from "../../data/tables/phones.ts";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { useShellRouter } from "../../shell/routes/router.ts";
import { RECORDS_PATH } from "../../shell/routes/routes.ts";
import { Choice, Field, Form } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useClinicRead } from "./use-read.ts";

const COPY = {
  en: {
    search: "Search by name or phone",
    list: "Patients",
    none: "No patients found.",
    addTitle: "New patient",
    name: "Full name",
    phone: "Phone",
    sex: "Sex",
    female: "Female",
    male: "Male",
    complaint: "Complaint",
    add: "Add patient",
    duplicate: (count: number) =>
      count === 1 ? "Another patient has this phone number." : `${count} patients have this phone number.`,
    open: "Open that file",
    createAnyway: "Create a new file anyway",
  },
  ar: {
    search: "بحث بالاسم أو رقم الهاتف",
    list: "المرضى",
    none: "لا يوجد مرضى مطابقون.",
    addTitle: "مريض جديد",
    name: "الاسم الكامل",
    phone: "رقم الهاتف",
    sex: "الجنس",
    female: "أنثى",
    male: "ذكر",
    complaint: "الشكوى",
    add: "إضافة المريض",
    duplicate: (count: number) =>
      count === 1 ? "هذا الرقم مسجّل لمريض آخر." : `هذا الرقم مسجّل لأكثر من مريض (${count}).`,
    open: "فتح ملفه",
    createAnyway: "إنشاء ملف جديد رغم ذلك",
  },
};

export const fileHref = (id: string) => `${RECORDS_PATH}?patient=${encodeURIComponent(id)}`;

export function Patients() {
  const { lang, inLanguage } = useRecordsPage();
  const [typed, setTyped] = useState("");
  const [search, setSearch] = useState("");
  useEffect(() => {
    const pause = setTimeout(() => setSearch(typed), 300);
    return () => clearTimeout(pause);
  }, [typed]);
  const patients = useClinicRead("listPatients", search);
  const t = COPY[lang];
  return (
    <div className={styles.columns}>
      <section className={styles.card}>
        <div className={styles.field}>
          <label htmlFor="records-search">{t.search}</label>
          <input
            {...AUTO_DIR}
            id="records-search"
            type="search"
            value={typed}
            onChange={(event) => setTyped(event.target.value)}
          />
        </div>
        <ReadState read={patients} scope="records-patients" empty={t.none} />
        <ul className={styles.list} aria-label={t.list}>
          {patients.value?.map((patient) => (
            <li key={patient.id}>
              <Link href={fileHref(patient.id)} className={styles.patient}>
                <b {...AUTO_DIR}>{inLanguage(patient.fullName, patient.fullNameAr)}</b>
                <bdi dir="ltr">{formatPhoneDisplay(patient.mobilePhone)}</bdi>
              </Link>
            </li>
          ))}
        </ul>
      </section>
      <NewPatientForm />
    </div>
  );
}

type Duplicate = { fields: NewPatient; id: Patient["id"]; count: number };

function NewPatientForm() {
  const { lang } = useRecordsPage();
  const router = useShellRouter();
  const [duplicate, setDuplicate] = useState<Duplicate | null>(null);
  const t = COPY[lang];

  async function add(fields: NewPatient, options?: { createAnyway: boolean }) {
    setDuplicate(null);
    const answer = await addPatientDurable(getClinicData(), fields, options);
    if (answer.duplicate) {
      setDuplicate({ fields, id: answer.duplicateOf, count: answer.duplicateCount });
    } else router.push(fileHref(answer.patient.id));
  }
  return (
    <section className={styles.card}>
      <h2>{t.addTitle}</h2>
      <Form
        action={t.add}
        keeps
        send={({ name = "", phone = "", sex, complaint = "" }) =>
          add({
            fullName: name,
            mobilePhone: phone,
            sex: sex === "male" ? "male" : "female",
            dentalConditionCategory: "",
            chiefComplaint: complaint,
          })
        }
      >
        <Field label={t.name} name="name" required />
        <Field label={t.phone} name="phone" type="tel" />
        <Choice
          label={t.sex}
          name="sex"
          options={[
            ["female", t.female],
            ["male", t.male],
          ]}
        />
        <Field label={t.complaint} name="complaint" lines={2} />
      </Form>
      {duplicate && (
        <Form action={t.createAnyway} send={() => add(duplicate.fields, { createAnyway: true })}>
          <p role="alert">{t.duplicate(duplicate.count)}</p>
          <Link href={fileHref(duplicate.id)} data-btn="back">
            {t.open}
          </Link>
        </Form>
      )}
    </section>
  );
}
