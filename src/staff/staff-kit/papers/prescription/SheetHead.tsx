// The head of a prescription: the clinic with the doctor who prescribes, and the patient.
import type { ReactNode } from "react";
import type { Patient } from "../../../../data/records/patients.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../../data/tables/phones.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { ClinicContacts } from "../letterhead/ClinicContacts.tsx";
import { ClinicMark } from "../letterhead/ClinicMark.tsx";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import styles from "./SheetHead.module.css";
import { type SheetProps, SheetText } from "./SheetSection.tsx";
import { rxText } from "./type-scale.ts";

/**
 * Sex has no caption here, as PatientStrip takes that one from the staff's own texts.
 */
const COPY = {
  en: {
    doctor: "Prescribing doctor",
    age: "Age",
    phone: "Phone",
    date: "Date",
  },
  ar: {
    doctor: "الطبيب المُعالِج",
    age: "العمر",
    phone: "الهاتف",
    date: "التاريخ",
  },
};

/**
 * The doctor is the one text here that can be edited, and it shows the placeholder from COPY while
 * it is empty. Names, place and contacts come from the letterhead and are only shown. A clinic
 * without a second name gets no empty paragraph for it.
 */
export function Masthead({ letterhead, ...sheet }: SheetProps & { letterhead: Letterhead }) {
  const { lang } = useStaff();
  const { name, otherName, place } = letterhead;
  const { scale } = sheet;
  return (
    <header className={styles.masthead} data-rx-t="masthead">
      <ClinicMark letterhead={letterhead} />
      <div className={styles.clinic}>
        <strong {...rxText("clinic", scale)}>{name}</strong>
        {otherName && (
          <p {...rxText("clinicAlt", scale, otherName)}>
            <bdi>{otherName}</bdi>
          </p>
        )}
        <SheetText
          {...sheet}
          name="doctor"
          role="doctor"
          placeholder={COPY[lang].doctor}
          className={styles.doctor}
        />
        <p className={styles.facts} {...rxText("contact", scale)}>
          <bdi>{place}</bdi>
          <ClinicContacts letterhead={letterhead} />
        </p>
      </div>
    </header>
  );
}

type PatientStripProps = { patient: Patient; date: string; scale: number };

/**
 * Age is compared with null, because a baby of 0 would fail a plain truth test and lose the fact.
 * An empty phone does fail it, and drops out with its label. Age, phone and date are held left to
 * right, so that their digits and signs keep their order within an Arabic line.
 */
export function PatientStrip({ patient, date, scale }: PatientStripProps) {
  const { t, lang, isAr } = useStaff();
  const copy = COPY[lang];
  const { fullName, fullNameAr, age, sex, mobilePhone } = patient;
  return (
    <div className={styles.patient} data-rx-t="patient">
      <strong {...rxText("pname", scale)}>
        <bdi>{inLanguage(fullName, fullNameAr, isAr)}</bdi>
      </strong>
      {age !== null && (
        <Fact label={copy.age} scale={scale}>
          <bdi dir="ltr">{age}</bdi>
        </Fact>
      )}
      <Fact label={t.sex} scale={scale}>
        {sex === "female" ? t.female : t.male}
      </Fact>
      {mobilePhone && (
        <Fact label={copy.phone} scale={scale}>
          <bdi dir="ltr">{formatPhoneDisplay(mobilePhone)}</bdi>
        </Fact>
      )}
      <Fact label={copy.date} scale={scale} data-rx-date="">
        <bdi dir="ltr">{date}</bdi>
      </Fact>
    </div>
  );
}

/**
 * The date mark travels through the rest of the props to the outer span, so it covers the label as
 * well as the value.
 */
type FactProps = { label: string; scale: number; children: ReactNode; "data-rx-date"?: string };

/**
 * The explicit space parts label and value, since JSX drops the line break between two elements.
 * As a const this exists only once the module has run to here; PatientStrip can still use it,
 * because it does so when it renders.
 */
const Fact = ({ label, scale, children, ...marks }: FactProps) => (
  <span className={styles.fact} {...marks}>
    <span {...rxText("label", scale, label)}>{label}</span>{" "}
    <span {...rxText("pmeta", scale)}>{children}</span>
  </span>
);
