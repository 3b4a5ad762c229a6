// A patient has a name and a condition in each language. The header shows one of the two, and the pencil edits that one.
import type { Patient } from "../../../../data/records/patients.ts";

type Field = "fullName" | "dentalConditionCategory";

/** The person's own language, or the other one when that is empty. `key` is for the chart's text editor. */
export function shownField(patient: Patient, field: Field, isAr: boolean): { key: string; text: string } {
  const [own, other] = isAr ? ([`${field}Ar`, field] as const) : ([field, `${field}Ar`] as const);
  const [ownText, otherText] = [patient[own]?.trim(), patient[other]?.trim()];
  // A text that both languages lack is begun in the field that every patient has.
  const name = ownText ? own : otherText ? other : field;
  return { key: `id:${name}`, text: ownText || otherText || "" };
}
