// One of several files with the same phone number: whose it is, and since when, which tells namesakes apart.
import type { Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./NoChartSheet.module.css";

const COPY = {
  en: { age: (years: number) => `Age ${years}`, since: (day: string) => `File since ${day}` },
  ar: { age: (years: number) => `العمر ${years}`, since: (day: string) => `ملف منذ ${day}` },
};

type FileButtonProps = { file: Patient; disabled: boolean; onClick: () => void };

export function FileButton({ file, ...button }: FileButtonProps) {
  const { lang } = useStaff();
  const zone = useClinicZone();
  const copy = COPY[lang];
  const { id, fullName, fullNameAr, age, createdAt } = file;
  // The booking may have the name in either script.
  const names = [...new Set([fullName, fullNameAr].filter(Boolean))];
  return (
    <button type="button" data-btn="card" className={styles.file} {...button} data-res-file={id}>
      {names.map((name) => (
        <strong key={name} {...AUTO_DIR}>
          {name}
        </strong>
      ))}
      <span>{joinParts([age === null ? null : copy.age(age), copy.since(fmtDMY(createdAt, zone))])}</span>
    </button>
  );
}
