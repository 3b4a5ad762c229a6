// The fields of a new patient: four identifiers, and a narrative that can be written later.
import type { Narrative, Patient } from "../../../data/records/patients.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { phoneRefusalMessage } from "./phone-refusal.ts";

export type PatientFields = Narrative &
  Pick<Patient, "fullName" | "mobilePhone" | "dentalConditionCategory"> & {
    /** Null until somebody chooses: it is never guessed. */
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

const COPY = {
  en: { noName: "Name is required", noSex: "Choose a sex" },
  ar: { noName: "الاسم مطلوب", noSex: "اختر الجنس" },
};

/** Why the form can't be saved, and the selector of the element where that can be changed. */
export type Fault = { text: string; at: string };

/** The first fault in what was typed. */
export function faultOf({ fullName, mobilePhone, sex }: PatientFields, lang: Lang): Fault | null {
  if (!fullName.trim()) return { text: COPY[lang].noName, at: "[name=fullName]" };
  const refusal = phoneRefusalMessage(mobilePhone, lang === "ar");
  if (refusal) return { text: refusal, at: "[name=mobilePhone]" };
  return sex ? null : { text: COPY[lang].noSex, at: "[name=sex]" };
}
