// A patient's file.
import type { Id, Iso } from "./session.ts";

export type Patient = {
  id: Id;
  fullName: string;
  fullNameAr: string;
  age: number | null;
  mobilePhone: string;
  sex: "female" | "male";
  dentalConditionCategory: string;
  dentalConditionCategoryAr: string;
  createdAt: Iso;
  firstArrivedAt?: Iso | null;
  /** Both flags are the server's. */
  scamRisk?: boolean | null;
  noShowFlaggedAt?: Iso | null;
  /** Of the portal account. */
  username?: string | null;
};

/** What staff type in for a new patient. The narrative becomes the history sheet. */
export type NewPatient = Pick<Patient, "fullName" | "mobilePhone" | "sex" | "dentalConditionCategory"> &
  Partial<Narrative> &
  Partial<Pick<Patient, "fullNameAr" | "age">> & { clientRef?: string };

/** Another patient of the clinic may have the same phone; staff can then create the file all the same. */
export type AddPatientResult =
  | { duplicate: false; patient: Patient }
  | {
      duplicate: true;
      /** The oldest file with this phone. */
      duplicateOf: Id;
      duplicateCount: number;
    };

/** A question that the whole clinic keeps: patients whose complaint or condition has one of the words. */
export type PatientFilter = {
  id: Id;
  label: string;
  keywords: string[];
  /** Null, or a key that no section has any more: the filter stands under "Other". */
  sectionKey: string | null;
  sortOrder: number;
};

/** What the clinic's filters are grouped under. */
export type FilterSection = { key: string; label: string; labelAr: string };

export type Narrative = {
  chiefComplaint: string;
  duration: string;
  presentIllness: string;
  systemsReview: string;
  pastMedicalSurgical: string;
  drugAllergy: string;
  familyHistory: string;
  socialHistory: string;
};

/**
 * The history sheet, one for each patient. A section of the examination has the key of its table row, further
 * instances at later visits "<key>::v2", "<key>::v3" …
 */
export type Baseline = { patientId: Id } & Partial<Narrative> & {
    investigations?: string | null;
    treatment?: string | null;
    management?: string | null;
    /** Section instance → field key → text (and "_visit"). */
    specialty?: Record<string, Record<string, string>> | null;
    /** Instances that staff switched on by hand. */
    specialtyOn?: string[] | null;
  };

export type Visit = {
  id: Id;
  patientId: Id;
  clinicianId: Id;
  /** "new_category" opens a new complaint. */
  visitType: "new_category" | "follow_up";
  chiefComplaint: string;
  duration: string;
  presentIllness: string;
  focusedHistory: string;
  notes: string;
  referral: string;
  createdAt: Iso;
  visitDate: Iso | "";
  /** Null until the visit's invoice has its number. */
  invoiceNo: number | null;
};

/** A patient has at most one live step for each stage; an archived one is history. */
export type PlanStep = {
  id: Id;
  patientId: Id;
  stage: "past" | "current" | "next";
  title: string;
  notes: string;
  archivedAt: Iso | null;
};

/** A field that staff added to a section of the examination. */
export type SectionLabel = {
  id: Id;
  sectionKey: string;
  /** What its texts are stored under in `Baseline.specialty`; never changes. */
  fieldKey: string;
  label: string;
  scope: "global" | "patient";
  patientId: Id | null;
  sortOrder: number;
  archivedAt: Iso | null;
  createdAt: Iso;
};
