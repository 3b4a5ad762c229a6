// What somebody has typed into the medicines on a prescription, and what of it belongs on the patient's file.
import type { Regimen } from "../../../../../data/records/chart.ts";

const DETAILS = ["drugName", "strength", "doseQty", "duration"] as const;
export type Detail = (typeof DETAILS)[number];

/** By field. Where nobody has typed, the paper follows the file, also when a colleague changes it. */
export type MedicineEdit = Partial<
  Record<Detail | "indication" | "indicationAr", string> & Record<"instructions" | "instructionsAr", string[]>
>;

/** Where these texts are looked for: first in the language of the paper. */
export const INDICATION = {
  en: ["indication", "indicationAr"],
  ar: ["indicationAr", "indication"],
} as const;
export const INSTRUCTIONS = {
  en: ["instructions", "instructionsAr"],
  ar: ["instructionsAr", "instructions"],
} as const;

/** The field that the paper shows, into which changes go. */
export const shownField = <Field extends keyof MedicineEdit>(
  fields: readonly [Field, Field],
  regimen: Regimen,
  edit: MedicineEdit,
): Field =>
  fields.find((field) => edit[field] !== undefined) ??
  fields.find((field) => regimen[field]?.trim()) ??
  fields[0];

/** At least one, so that there is a place to write. */
export const toLines = (text = ""): string[] => (text.trim() ? text.split(/\r?\n/) : [""]);

/** Only what differs from the file. A medicine can't lose its name. */
export function changesIn(edit: MedicineEdit, regimen: Regimen): Partial<Regimen> {
  const changes: Partial<Regimen> = {};
  for (const [name, typed] of Object.entries(edit)) {
    const field = name as keyof MedicineEdit;
    const stored = regimen[field] ?? "";
    const [before, now] =
      typeof typed === "string" ? [stored.trim(), typed.trim()] : [joined(toLines(stored)), joined(typed)];
    if (now === before || (field === "drugName" && !now)) continue;
    changes[field] = now;
    // It would go on naming the medicine from before.
    if (field === "drugName" && regimen.drugNameAr) changes.drugNameAr = "";
    if (!now) Object.assign(changes, withoutTranslation(field, regimen));
  }
  return changes;
}

/** What was removed in one language must not come back in the other, neither on the paper nor on the patient's phone. */
function withoutTranslation(field: keyof MedicineEdit, regimen: Regimen): Partial<Regimen> {
  const languages =
    [INDICATION.en, INSTRUCTIONS.en].find((pair) => pair.some((name) => name === field)) ?? [];
  return Object.fromEntries(languages.filter((name) => regimen[name]?.trim()).map((name) => [name, ""]));
}

/** Without blank lines and indents, which are no change. */
const joined = (lines: string[]): string =>
  lines
    .flatMap((line) => line.split("\n"))
    .map((line) => line.trim())
    .filter(Boolean)
    .join("\n");

export const hasDetails = (changes: Partial<Regimen>): boolean => DETAILS.some((field) => field in changes);

/** What was typed since `sent`. */
export const typedSince = (sent: MedicineEdit, edit: MedicineEdit): MedicineEdit =>
  Object.fromEntries(
    Object.entries(edit).filter(([field, typed]) => typed !== sent[field as keyof MedicineEdit]),
  );
