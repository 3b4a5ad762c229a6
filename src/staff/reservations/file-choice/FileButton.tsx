// One of the files among which staff choose: whose it is, and what tells namesakes apart.
import type { Patient } from "../../../data/records/patients.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useFileSince } from "../../staff-kit/patient-picker/use-tell-apart.ts";
import { useClinicReadWhen } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./FileChoiceDialog.module.css";

/**
 * Draws one file as a button with its names, the patient's age and a day by which to know it. For
 * a file with another phone number it also reads the visits and shows that number, as there the
 * name alone would have to decide.
 */
const COPY = {
  en: { lastVisit: (day: string) => `Last visit ${day}` },
  ar: { lastVisit: (day: string) => `آخر زيارة ${day}` },
};

type FileButtonProps = {
  file: Patient;
  /** It has another phone number than the booking. */
  isElsewhere?: boolean;
  disabled: boolean;
  onClick: () => void;
};

/**
 * What is left in `button`, `disabled` and `onClick`, goes onto the element as it is.
 */
export function FileButton({ file, isElsewhere = false, ...button }: FileButtonProps) {
  const { t, lang } = useStaff();
  const zone = useClinicZone();
  const sinceOf = useFileSince();
  const copy = COPY[lang];
  const { id, fullName, fullNameAr, age, mobilePhone } = file;
  // Visits are asked for only if the file is elsewhere. The first of the list is shown as the last
  // visit, which relies on the newest coming first. Until there is an answer, or with no visits,
  // `visit` is undefined and the line falls back to `sinceOf`.
  const [visit] = useClinicReadWhen(isElsewhere, "getVisits", id).value ?? [];
  const since = visit ? copy.lastVisit(fmtDMY(visit.visitDate || visit.createdAt, zone)) : sinceOf(file);
  // The booking may have the name in either script.
  const names = [...new Set([fullName, fullNameAr].filter(Boolean))];
  // A name can serve as the key because the set has dropped one that is the same in both fields.
  // The age is tested against null, so a baby of 0 still gets its age.
  return (
    <button type="button" data-btn="card" className={styles.file} {...button} data-res-file={id}>
      {names.map((name) => (
        <strong key={name} {...AUTO_DIR}>
          {name}
        </strong>
      ))}
      <span>{joinParts([age === null ? null : t.patientAge(age), since])}</span>
      {isElsewhere && mobilePhone && <bdi dir="ltr">{formatPhoneDisplay(mobilePhone)}</bdi>}
    </button>
  );
}
