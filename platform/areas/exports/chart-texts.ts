// What a patient's own archive puts back into a chart that is here: its texts, as they were. An empty text replaces nothing, and
// neither do sums, payments, medicines, names and phone numbers. Today's allergies stay too: an older text may know
// nothing of the newest.
import { changesOf } from "../../../src/data/is-same.ts";
import type { ToothRecord } from "../../../src/data/records/chart.ts";
import type { Baseline } from "../../../src/data/records/patients.ts";
import { isSameText } from "../../../src/data/seen.ts";
import { allergyStateOf } from "../../../src/data/tables/allergies.ts";
import { NO_TEXTS } from "../../../src/data/tables/visit-texts.ts";
import type { Platform } from "../../core/platform.ts";
import { recordOf, storeTooth } from "../chart/teeth.ts";
import { changeBaseline, journaledTexts, readableExaminations } from "../patients/patients.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord } from "./archive.ts";
import type { Row } from "./records.ts";

const CHART_TEXTS: Record<string, string[]> = {
  patients: ["dentalConditionCategory", "dentalConditionCategoryAr"],
  visits: Object.keys(NO_TEXTS),
  planSteps: ["title", "notes"],
  notes: ["body"],
  advice: ["title", "titleAr", "body", "bodyAr"],
  media: ["caption", "captionAr"],
  progressImages: ["stageLabel", "stageLabelAr", "caption", "captionAr"],
};

/** `here` is the same record as it is today. */
export function putTextsBack(
  platform: Platform,
  who: Staff,
  { table, row }: Pick<ArchivedRecord, "table" | "row">,
  here: Row,
): void {
  // A visit may have been moved to another patient's chart.
  if (here.patientId !== row.patientId) return;
  const names = CHART_TEXTS[table];
  if (table === "baselines") putSheetBack(platform, who, row, here);
  else if (table === "teeth") putToothBack(platform, who, row, here);
  else if (names) {
    const texts = filled(Object.fromEntries(names.map((name) => [name, row[name]])));
    platform.store.update(table, String(here.id), changesOf(here, texts));
  }
}

const filled = (texts: Row): Record<string, string> =>
  Object.fromEntries(
    Object.entries(texts).filter(
      (entry): entry is [string, string] => typeof entry[1] === "string" && entry[1].trim() !== "",
    ),
  );

function putSheetBack(platform: Platform, who: Staff, row: Row, here: Row): void {
  const { drugAllergy, specialty } = row as Baseline;
  const today = here as Baseline;
  // Whoever makes an archive up could name a column by a piece of SQL.
  const texts = Object.fromEntries(Object.values(journaledTexts).map((name) => [name, row[name]]));
  changeBaseline({ platform, who }, today.patientId, {
    ...filled(texts),
    drugAllergy: withOlderAllergies(today.drugAllergy ?? "", drugAllergy ?? ""),
    specialty: withOlderFindings(today.specialty ?? null, readableExaminations(specialty) ?? {}),
  });
}

/** Today's allergies, and below them what the older text says beyond "none". */
export function withOlderAllergies(today: string, older: string): string {
  const isAllergy = (text: string) => allergyStateOf(text) === "danger";
  const known = today.split("\n");
  const missing = older
    .split("\n")
    .filter((line) => isAllergy(line) && !known.some((other) => isSameText(other, line)));
  if (missing.length === 0) return today;
  // "No allergy" above "Penicillin" would read as "no allergy to penicillin".
  return [...(isAllergy(today) ? [today] : []), ...missing].join("\n");
}

type Findings = Baseline["specialty"];

function withOlderFindings(today: Findings, older: NonNullable<Findings>): Findings {
  const back = Object.entries(older)
    .map(([section, texts]) => [section, filled(texts)] as const)
    .filter(([, texts]) => Object.keys(texts).length > 0)
    .map(([section, texts]) => [section, { ...today?.[section], ...texts }]);
  return back.length > 0 ? { ...today, ...Object.fromEntries(back) } : today;
}

/** Findings belong together, so they come back as one. The tooth's history has those of today. */
function putToothBack(platform: Platform, who: Staff, row: Row, here: Row): void {
  const [older, today] = [row, here] as [ToothRecord, ToothRecord];
  const { tooth, status, condition, procedureStatus, surfaces } = older;
  const note = older.note.trim() ? older.note : today.note;
  const mark = { tooth, status, condition, procedureStatus, surfaces, note };
  if (Object.keys(changesOf(today, mark)).length === 0) return;
  storeTooth({ platform, who }, String(here.patientId), recordOf({ platform, who }, mark, today));
}
