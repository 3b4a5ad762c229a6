// What belongs to a patient's file: teeth, staff notes, advice and prescriptions.
import type { ToothStatus } from "../tables/chart-constants.ts";
import type { ToothCondition, ToothProcedure, ToothSurface } from "../tables/teeth.ts";
import type { Id, Iso } from "./session.ts";

export type ToothRecord = {
  /** FDI: 11–18 … 41–48, 51–55 … 81–85. */
  tooth: string;
  status: ToothStatus;
  condition: ToothCondition | null;
  procedureStatus: ToothProcedure | null;
  surfaces: ToothSurface[];
  note: string;
  updatedAt: Iso;
  recordedAt: Iso;
  updatedBy: Id | null;
  /** The last 60 writes, oldest first: the tooth as it was after each. */
  history: {
    at: Iso;
    by: Id | null;
    status: string;
    condition: string | null;
    procedureStatus: string | null;
    note: string;
  }[];
};

/** Who sees it: only its author, all colleagues, or all of them, above other notes. */
export const NOTE_VISIBILITIES = ["private", "shared", "pinned"] as const;
export type NoteVisibility = (typeof NOTE_VISIBILITIES)[number];

export type Note = {
  id: Id;
  patientId: Id;
  authorId: Id;
  /** As it was when the note was written. */
  authorName: string;
  body: string;
  visibility: NoteVisibility;
  createdAt: Iso;
  /** Receptionists see only these notes in their lists. */
  forReception: boolean;
  sharedWith: Id[];
  /** The visits that it covers; no screen sets them. */
  visitFrom?: unknown | null;
  visitTo?: unknown | null;
};

/** In the order in which they are shown. */
export const ADVICE_KINDS = ["routine", "condition", "treatment", "post_op", "warning"] as const;
export type AdviceKind = (typeof ADVICE_KINDS)[number];

export type Advice = {
  id: Id;
  patientId: Id;
  kind: AdviceKind;
  title: string;
  titleAr: string;
  body: string;
  bodyAr: string;
  shareToPatient: boolean;
  /** Among the patient's cards of this kind. */
  sortOrder: number;
  archivedAt: Iso | null;
};

export const DRUG_FORMS = [
  "tablet",
  "capsule",
  "syrup",
  "suspension",
  "rinse",
  "gel",
  "ointment",
  "drops",
  "injection",
  "sachet",
  "lozenge",
  "spray",
  "other",
] as const;

export const DOSE_FREQUENCIES = [
  "OD",
  "BID",
  "TID",
  "QID",
  "Q4H",
  "Q6H",
  "Q8H",
  "Q12H",
  "EOD",
  "WEEKLY",
  "ONCE",
  "STAT",
  "OTHER",
] as const;

export const DOSE_TIMINGS = [
  "before_meals",
  "after_meals",
  "with_meals",
  "empty_stomach",
  "bedtime",
  "morning",
  "anytime",
] as const;

export const DOSE_ROUTES = [
  "PO",
  "oral_rinse",
  "topical",
  "sublingual",
  "IM",
  "IV",
  "SC",
  "inhalation",
  "intranasal",
  "ophthalmic",
  "rectal",
  "other",
] as const;

export const REGIMEN_STATUSES = ["active", "completed", "stopped"] as const;

/** One line of a prescription. A code may also be "": nothing chosen. */
export type Regimen = {
  id: Id;
  patientId: Id;
  drugName: string;
  drugNameAr: string;
  form: (typeof DRUG_FORMS)[number] | "";
  strength: string;
  /** Units for each dose. */
  doseQty: string;
  frequency: (typeof DOSE_FREQUENCIES)[number] | "";
  /** Used when frequency is "OTHER". */
  frequencyText: string;
  /** Only when needed. */
  prn: boolean;
  timing: (typeof DOSE_TIMINGS)[number] | "";
  route: (typeof DOSE_ROUTES)[number] | "";
  duration: string;
  indication: string;
  indicationAr: string;
  instructions: string;
  instructionsAr: string;
  /** For staff only. */
  notes: string;
  status: (typeof REGIMEN_STATUSES)[number];
  shareToPatient: boolean;
  updatedAt: Iso;
  archivedAt: Iso | null;
  /** It was written then, or its dose or duration last changed. */
  since: Iso;
};
