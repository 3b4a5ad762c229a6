// The sections of a patient's history sheet, in their order.
import type { Narrative } from "../../data/records/patients.ts";

/** For each: the key of its texts, its field in the record, and how many lines its text field starts with. */
export const NARRATIVE = [
  ["cc", "chiefComplaint", 2],
  ["dur", "duration", 1],
  ["pi", "presentIllness", 4],
  ["sr", "systemsReview", 2],
  ["pmh", "pastMedicalSurgical", 3],
  ["drug", "drugAllergy", 2],
  ["fam", "familyHistory", 2],
  ["soc", "socialHistory", 2],
] as const satisfies [key: string, field: keyof Narrative, lines: number][];
