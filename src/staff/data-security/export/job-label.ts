// How an export reads in a list.
import type { ExportJob } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { DayKey } from "../../../data/records/session.ts";
import { clockInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { isDayKey, noonOf } from "../../../data/tables/day-keys.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import type { DataSecurityTexts } from "../use-data-security-texts.ts";

const DAY = formatsIn({ day: "numeric", month: "short" });

/**
 * A text that isn't a day key is shown as it stands, and null gives an empty text.
 */
const shortDay = (day: DayKey | null, lang: Lang) =>
  day && isDayKey(day) ? DAY[lang].format(noonOf(day)) : (day ?? "");

/** "9 Mar" */
export const createdDay = (time: string, lang: Lang, zone: string): string =>
  Number.isNaN(Date.parse(time)) ? "" : DAY[lang].format(clockInTz(time, zone));

/** What the job holds: the clinic, a patient or some days. */
export function exportJobLabel(
  { scope, patientId, from, to }: Pick<ExportJob, "scope" | "patientId" | "from" | "to">,
  { patients, texts, lang }: { patients: Patient[]; texts: DataSecurityTexts; lang: Lang },
): string {
  if (scope === "patient") {
    if (!patientId) return texts.scPatient;
    const patient = patients.find(({ id }) => id === patientId);
    // A patient who isn't in the list leaves the name blank: the id "gone" reads "Per patient — ".
    return `${texts.scPatient} — ${inLanguage(patient?.fullName, patient?.fullNameAr, lang === "ar")}`;
  }
  // Whatever is neither "patient" nor "range" reads as the whole clinic.
  if (scope !== "range") return texts.scFull;
  // Arabic runs from right to left, so its arrow points left to lead from the first day to the
  // last.
  const arrow = lang === "ar" ? "←" : "→";
  // Without a first day the scope stands alone, even when `to` is set. With a first day and no
  // last one, nothing follows the arrow.
  return from ? `${texts.scRange} — ${shortDay(from, lang)} ${arrow} ${shortDay(to, lang)}` : texts.scRange;
}
