// What the sections of a profile are made of, and how their readers get at the patient's file.
import type { Baseline, Patient } from "../../../src/data/records/patients.ts";
import type { StaffTexts } from "../../../src/staff/workspace/dictionary/en.ts";
import type { Fact, Paper, Table } from "../../core/documents/paper.ts";
import type { Picture } from "../../core/documents/small-picture.ts";
import type { Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";

export type Part =
  | { heading: string; remark?: string }
  | { text: string }
  /** Names with longer texts beside them. */
  | { fields: Fact[] }
  | { table: Omit<Table, "title"> }
  /** Amounts under a table. */
  | { sums: Fact[] }
  | { pictures: (Picture & { caption: string })[] };

/** The patient's file while it is read for somebody. */
export type PatientFile = {
  call: Call<Staff>;
  patient: Patient;
  /** The history sheet, with the examinations. */
  sheet: Baseline;
  lang: Paper["lang"];
  isAr: boolean;
  /** The texts of the staff's screens. */
  t: StaffTexts;
  zone: string;
};

/** The fields that have a text. */
export const filled = (fields: { name: string; value: string | null | undefined }[]): Fact[] =>
  fields.flatMap(({ name, value }) => (value?.trim() ? [{ name, value }] : []));

/** Nothing when there are no fields. */
export const fieldsUnder = (heading: string, fields: Fact[]): Part[] =>
  fields.length > 0 ? [{ heading }, { fields }] : [];
