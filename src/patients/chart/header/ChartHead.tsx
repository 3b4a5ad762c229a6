// Who the patient is, at a glance.
import type { ReactNode } from "react";
import type { Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { telHref } from "../../../kit/tel-href.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { PatientFlags } from "../../PatientFlags.tsx";
import { useHeadingFocus } from "../use-heading-focus.ts";
import styles from "./ChartHead.module.css";

/**
 * The heading has `tabIndex={-1}` so that code can give it the focus without making it a stop for
 * the Tab key.
 */
export function ChartHead({ patient }: { patient: Patient }) {
  const { t, isAr, lang } = useStaff();
  const zone = useClinicZone();
  const heading = useHeadingFocus();
  const { fullName, fullNameAr, mobilePhone, age } = patient;
  const name = inLanguage(fullName, fullNameAr, isAr);
  // The name for the other language. It gets its own line only when it differs from the first, so
  // one name is never shown twice.
  const otherName = inLanguage(fullName, fullNameAr, !isAr);
  const condition = inLanguage(patient.dentalConditionCategory, patient.dentalConditionCategoryAr, isAr);
  // A sex without a word here gives undefined and an unknown age gives "". Both are filtered out,
  // so the join leaves no stray dot: with only an age of 34, the English line is "34 yrs".
  const about = [{ female: t.female, male: t.male }[patient.sex], ageInWords(age, lang)].filter(Boolean);
  // The phone and the condition are tested before they are wrapped, because an element counts as
  // true even around an empty value, and `Fact` would then show a label with nothing beside it.
  return (
    <header className={styles.head} data-role="profile-head">
      <div className={styles.who}>
        <h2 ref={heading} tabIndex={-1}>
          <bdi {...AUTO_DIR}>{name || t.rbUnnamed}</bdi>
        </h2>
        {otherName !== name && (
          <p className={styles.otherName}>
            <bdi {...AUTO_DIR}>{otherName}</bdi>
          </p>
        )}
        <div className={styles.about}>
          <p>{about.join(" · ")}</p>
          <PatientFlags patient={patient} lang={lang} />
        </div>
      </div>
      <dl className={styles.facts}>
        <Fact label={t.plColPhone}>{mobilePhone && <Phone phone={mobilePhone} />}</Fact>
        <Fact label={t.plColCondition}>{condition && <bdi {...AUTO_DIR}>{condition}</bdi>}</Fact>
        <Fact label={t.plColSince}>{fmtDMY(patient.createdAt, zone)}</Fact>
      </dl>
    </header>
  );
}

/** Left out when the fact isn't known. */
const Fact = ({ label, children }: { label: string; children: ReactNode }) =>
  children && (
    <div>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );

/**
 * The number is kept left to right, so an Arabic page doesn't reorder its groups of digits. When
 * `telHref` gives no address, the same text stands without a link.
 */
function Phone({ phone }: { phone: string }) {
  const shown = <bdi dir="ltr">{formatPhoneDisplay(phone)}</bdi>;
  const href = telHref(phone);
  return href ? (
    <a href={href} className={styles.phone}>
      {shown}
    </a>
  ) : (
    shown
  );
}

/**
 * Tests the type and not the truth of the value, so an age of 0 is still written out, while null
 * and undefined give "".
 */
function ageInWords(age: number | null | undefined, lang: "ar" | "en"): string {
  if (typeof age !== "number") return "";
  const [locale, unitDisplay] =
    lang === "ar" ? (["ar-IQ-u-nu-latn", "long"] as const) : (["en", "short"] as const);
  // `Intl` picks the form of the unit that fits the number: in English 1 gives "1 yr" and 34 gives
  // "34 yrs". The `nu-latn` part of the Arabic locale keeps Latin digits beside the Arabic word.
  return new Intl.NumberFormat(locale, { style: "unit", unit: "year", unitDisplay }).format(age);
}

/**
 * Uses the layout classes of the real head, and is hidden from screen readers because its blocks
 * say nothing.
 */
export const ChartHeadSkeleton = () => (
  <div className={styles.head} aria-hidden="true" data-skeleton-section="namepanel">
    <div className={styles.who}>
      <SkeletonBlock w={220} h={24} />
      <SkeletonBlock w={120} />
    </div>
    <div className={styles.facts}>
      <SkeletonBlock w={130} h={36} />
      <SkeletonBlock w={90} h={36} />
    </div>
  </div>
);
