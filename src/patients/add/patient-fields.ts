// What is asked of a new patient: four identifiers, and a narrative that can as well be written later.
import type { Narrative, Patient } from "../../data/records/patients.ts";
import { phoneRefusalMessage } from "./phone-refusal.ts";

export type PatientFields = Narrative &
  Pick<Patient, "fullName" | "mobilePhone" | "dentalConditionCategory"> & {
    /** Nobody guesses it. */
    sex: Patient["sex"] | null;
  };

export type ChangeFields = (change: Partial<PatientFields>) => void;

export const NO_FIELDS: PatientFields = {
  fullName: "",
  mobilePhone: "",
  sex: null,
  dentalConditionCategory: "",
  chiefComplaint: "",
  duration: "",
  presentIllness: "",
  systemsReview: "",
  pastMedicalSurgical: "",
  drugAllergy: "",
  familyHistory: "",
  socialHistory: "",
};

/** The sections of the narrative: the key of their texts, their field, and with how many lines they begin. */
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

type Fault = { field: keyof PatientFields; text: string };

/** The first thing for which the patient can't be saved. */
export function faultOf({ fullName, mobilePhone, sex }: PatientFields, isAr: boolean): Fault | null {
  if (!fullName.trim()) return { field: "fullName", text: isAr ? "الاسم مطلوب" : "Name is required" };
  const refusal = phoneRefusalMessage(mobilePhone, isAr);
  if (refusal) return { field: "mobilePhone", text: refusal };
  return sex ? null : { field: "sex", text: isAr ? "اختر الجنس" : "Choose a sex" };
}
