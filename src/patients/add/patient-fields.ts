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

type Fault = { field: keyof PatientFields; text: string };

/** The first thing for which the patient can't be saved. */
export function faultOf({ fullName, mobilePhone, sex }: PatientFields, isAr: boolean): Fault | null {
  if (!fullName.trim()) return { field: "fullName", text: isAr ? "الاسم مطلوب" : "Name is required" };
  const refusal = phoneRefusalMessage(mobilePhone, isAr);
  if (refusal) return { field: "mobilePhone", text: refusal };
  return sex ? null : { field: "sex", text: isAr ? "اختر الجنس" : "Choose a sex" };
}
