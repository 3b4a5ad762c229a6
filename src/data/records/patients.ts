// A patient's file.
import type { Id, Iso } from "./session.ts";

export const SEXES = ["female", "male"] as const;
export type Sex = (typeof SEXES)[number];

/** In years. */
export const MAX_AGE = 150;

export type Patient = {
  id: Id;
  fullName: string;
  fullNameAr: string;
  age: number | null;
  mobilePhone: string;
  sex: Sex;
  dentalConditionCategory: string;
  dentalConditionCategoryAr: string;
  createdAt: Iso;
  firstArrivedAt?: Iso | null;
  /** The server sets both flags. */
  scamRisk?: boolean | null;
  noShowFlaggedAt?: Iso | null;
  /** Of the portal account. */
  username?: string | null;
};

/** What staff type in for a new patient. The narrative becomes the history sheet. */
export type NewPatient = Pick<Patient, "fullName" | "mobilePhone" | "sex" | "dentalConditionCategory"> &
  Partial<Narrative> &
  Partial<Pick<Patient, "fullNameAr" | "age">> & { clientRef?: string };

/** When another patient has the same phone nothing is created. Staff can then create the file anyway. */
export type AddPatientResult =
  | { duplicate: false; patient: Patient }
  | {
      duplicate: true;
      /** The oldest file with this phone. */
      duplicateOf: Id;
      duplicateCount: number;
    };

/** In characters: names of filters and of their sections, and one keyword. */
export const FILTER_TEXTS = { label: 60, section: 40, keyword: 40 };
export const MAX_FILTER_SECTIONS = 24;

/** A saved filter of the whole clinic: finds patients whose complaint or condition contains one of the keywords. */
export type PatientFilter = {
  id: Id;
  label: string;
  keywords: string[];
  /** A filter without a section, or whose section is gone, stands under "Other". */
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
 * The history sheet, one for each patient. A section of the examination is stored under the key of its table row; when
 * later visits fill it in again, under "<key>::v2", "<key>::v3" …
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

/** "new_category" opens a new complaint. */
export const VISIT_TYPES = ["new_category", "follow_up"] as const;

export type Visit = {
  id: Id;
  patientId: Id;
  clinicianId: Id;
  visitType: (typeof VISIT_TYPES)[number];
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
  /** It was booked with any dentist. The clinic's owner stands for them until one is chosen. */
  fromSharedBooking?: boolean;
};

/** In the order in which a plan is read. */
export const PLAN_STAGES = ["past", "current", "next"] as const;
export type PlanStage = (typeof PLAN_STAGES)[number];

/** A patient has at most one live step for each stage; an archived one is history. */
export type PlanStep = {
  id: Id;
  patientId: Id;
  stage: PlanStage;
  title: string;
  notes: string;
  archivedAt: Iso | null;
};

/** Whether it stands in all patients' files or in one. */
export const LABEL_SCOPES = ["patient", "global"] as const;
export type LabelScope = (typeof LABEL_SCOPES)[number];

/** In characters. */
export const LONGEST_LABEL = 60;

/** A field that staff added to a section of the examination. */
export type SectionLabel = {
  id: Id;
  sectionKey: string;
  /** What its texts are stored under in `Baseline.specialty`; never changes. */
  fieldKey: string;
  label: string;
  scope: LabelScope;
  patientId: Id | null;
  sortOrder: number;
  archivedAt: Iso | null;
  createdAt: Iso;
};
