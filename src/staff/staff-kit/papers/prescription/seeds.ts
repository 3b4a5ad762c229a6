// What stands on a prescription or a report before anybody types there: texts that are made of the patient's file.
import type { MxByVisit } from "../../../../data/api/clinic/chart.ts";
import type { Reservation } from "../../../../data/records/bookings.ts";
import type { Advice } from "../../../../data/records/chart.ts";
import type { Baseline, SectionLabel, Visit } from "../../../../data/records/patients.ts";
import type { StaffMember } from "../../../../data/records/session.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { UNTITLED_ITEM } from "../../../../data/tables/invoice-words.ts";
import { fmtIqd, inDinars } from "../../../../data/tables/money.ts";
import { SPECIALTY_SECTIONS } from "../../../../data/tables/specialty-sections.ts";
import { allLinesOf, totalIqdOf } from "../../ledger/ledger-lines.ts";

const COPY = {
  en: {
    title: "Dr.",
    visit: "Visit",
    visits: "Visits",
    presentIllness: "PI",
    notes: "Notes",
    total: "Total",
  },
  ar: {
    title: "د.",
    visit: "زيارة",
    visits: "الزيارات",
    presentIllness: "الحالة الحاضرة",
    notes: "ملاحظات",
    total: "المجموع",
  },
};

/**
 * A line with something that staff have written. When that is in another language than the paper, it would change the order
 * of the dates and sums around it. Invisible marks prevent that.
 */
function lineWith(written: string, isAr: boolean, before: string, after = ""): string {
  const isMixed = (isAr ? /[a-z]/i : /[\u0600-\u06ff]/).test(before + written);
  if (!isMixed) return before + written + after;
  return `${isAr ? "\u200f" : "\u200e"}${before}\u2068${written}\u2069${after}`;
}

const copyIn = (isAr: boolean) => COPY[isAr ? "ar" : "en"];

/** "Dr. Zainab Karim — Orthodontics" */
export function doctorLine(doctor: StaffMember | undefined, isAr: boolean): string {
  if (!doctor) return "";
  const name = (isAr && doctor.fullNameAr) || doctor.fullName;
  const hasTitle = /^\s*(د|dr)[.\s]/i.test(name);
  const titled = name.trim() && !hasTitle ? `${copyIn(isAr).title} ${name}` : name;
  const specialty = isAr ? doctor.specialtyAr : doctor.specialty;
  return [titled, specialty]
    .map((text) => text.trim())
    .filter(Boolean)
    .join(" — ");
}

export const adviceText = (advice: Advice[], isAr: boolean): string =>
  advice
    .filter(({ shareToPatient, archivedAt }) => shareToPatient && !archivedAt)
    .map(({ body, bodyAr }) => inLanguage(body, bodyAr, isAr))
    .filter(Boolean)
    .map((text) => `• ${text}`)
    .join("\n");

/** The day of the patient's next booking; empty when there is none. Somebody who came early is at this one already. */
export function nextVisitText(bookings: Reservation[], zone: string, now = Date.now()): string {
  const [next] = bookings
    .filter(({ status, slotStart }) => status === "booked" && Date.parse(slotStart) > now)
    .sort((one, other) => one.slotStart.localeCompare(other.slotStart));
  return fmtDMY(next?.slotStart, zone);
}

/** A text that is edited by itself. `label` is for screen readers. */
type ReportText = { name: string; label: string; text: string };
export type ReportSection = { id: string; label: string; texts: ReportText[] };

/** The examinations that have findings, each with a line for every field that is filled in. */
export const examinationSections = (
  { specialty }: Pick<Baseline, "specialty">,
  labels: SectionLabel[],
  isAr: boolean,
): ReportSection[] =>
  Object.entries(specialty ?? {}).flatMap(([key, values]) => {
    const section = SPECIALTY_SECTIONS.find(({ id }) => id === key.split("::", 1)[0]);
    if (!section) return [];
    const added = labels
      .filter(({ sectionKey }) => sectionKey === section.id)
      .sort((one, other) => one.sortOrder - other.sortOrder)
      .map(({ fieldKey, label }) => ({ key: fieldKey, labelEn: label, labelAr: label }));
    const text = [...section.fields, ...added]
      .filter((field) => values[field.key]?.trim())
      .map((field) => lineWith(values[field.key] ?? "", isAr, `${isAr ? field.labelAr : field.labelEn}: `))
      .join("\n");
    if (!text) return [];
    const visit = /::v(\d+)$/.exec(key)?.[1];
    const ofVisit = visit ? ` · ${copyIn(isAr).visit} ${values._visit || visit}` : "";
    const id = `spx:${key}`;
    const label = (isAr ? section.labelAr : section.labelEn) + ofVisit;
    return [{ id, label, texts: [{ name: id, label, text }] }];
  });

/** All visits, the oldest first, each with what was done and what it cost. */
export function visitsSection(
  visits: Visit[],
  mx: MxByVisit,
  isAr: boolean,
  zone: string,
): ReportSection | null {
  if (visits.length === 0) return null;
  const copy = copyIn(isAr);
  const dateOf = ({ visitDate, createdAt }: Visit) => visitDate || createdAt;
  const texts = [...visits]
    .sort((one, other) => dateOf(one).localeCompare(dateOf(other)))
    .map((visit): ReportText => {
      const line = (text: string, ...around: [before: string, after?: string]) =>
        text?.trim() && lineWith(text.trim(), isAr, ...around);
      const date = fmtDMY(dateOf(visit), zone);
      const lines = [
        line(visit.chiefComplaint, `${date} — `) || date,
        line(visit.presentIllness, `  ${copy.presentIllness}: `),
        line(visit.notes, `  ${copy.notes}: `),
        ...allLinesOf(mx, visit.id).map(({ name, cost }) =>
          line(name || UNTITLED_ITEM[isAr ? "ar" : "en"], "  · ", `: ${fmtIqd(inDinars(cost), isAr)}`),
        ),
      ];
      return {
        name: `visits:${visit.id}`,
        label: `${copy.visit} ${date}`,
        text: lines.filter(Boolean).join("\n"),
      };
    });
  const total = visits.reduce((sum, { id }) => sum + totalIqdOf(mx, id), 0);
  if (total > 0) {
    texts.push({ name: "visits", label: copy.total, text: `${copy.total}: ${fmtIqd(total, isAr)}` });
  }
  return { id: "visits", label: `${copy.visits} · ${visits.length}`, texts };
}
