// What belongs to a patient's file: teeth, staff notes, advice and prescriptions.
import type { Id, Iso } from "./session.ts";

export type ToothRecord = {
  /** FDI: 11–18 … 41–48, 51–55 … 81–85. */
  tooth: string;
  status: "ok" | "watch" | "problem";
  condition: ToothCondition | null;
  procedureStatus: ToothProcedure | null;
  surfaces: ("M" | "O" | "D" | "B" | "L" | "I")[];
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

export type ToothCondition =
  | "caries"
  | "fracture"
  | "missing"
  | "impacted"
  | "mobility"
  | "restoration_existing"
  | "root_canal"
  | "crown"
  | "implant"
  | "periapical"
  | "wear"
  | "other";

export type ToothProcedure = "planned" | "completed_here" | "existing_other" | "referred";

export type Note = {
  id: Id;
  patientId: Id;
  authorId: Id;
  /** As it was when the note was written. */
  authorName: string;
  body: string;
  visibility: "private" | "shared" | "pinned";
  createdAt: Iso;
  /** Receptionists see only these notes in their lists. */
  forReception: boolean;
  sharedWith: Id[];
  /** The visits that it covers; no screen sets them. */
  visitFrom?: unknown | null;
  visitTo?: unknown | null;
};

export type Advice = {
  id: Id;
  patientId: Id;
  kind: "routine" | "condition" | "treatment" | "post_op" | "warning";
  title: string;
  titleAr: string;
  body: string;
  bodyAr: string;
  shareToPatient: boolean;
  /** Among the patient's cards of this kind. */
  sortOrder: number;
  archivedAt: Iso | null;
};

/** One line of a prescription. A code may also be "": nothing chosen. */
export type Regimen = {
  id: Id;
  patientId: Id;
  drugName: string;
  drugNameAr: string;
  form:
    | "tablet"
    | "capsule"
    | "syrup"
    | "suspension"
    | "rinse"
    | "gel"
    | "ointment"
    | "drops"
    | "injection"
    | "sachet"
    | "lozenge"
    | "spray"
    | "other"
    | "";
  strength: string;
  /** Units for each dose. */
  doseQty: string;
  frequency:
    | "OD"
    | "BID"
    | "TID"
    | "QID"
    | "Q4H"
    | "Q6H"
    | "Q8H"
    | "Q12H"
    | "EOD"
    | "WEEKLY"
    | "ONCE"
    | "STAT"
    | "OTHER"
    | "";
  /** Used when frequency is "OTHER". */
  frequencyText: string;
  /** Only when needed. */
  prn: boolean;
  timing:
    | "before_meals"
    | "after_meals"
    | "with_meals"
    | "empty_stomach"
    | "bedtime"
    | "morning"
    | "anytime"
    | "";
  route:
    | "PO"
    | "oral_rinse"
    | "topical"
    | "sublingual"
    | "IM"
    | "IV"
    | "SC"
    | "inhalation"
    | "intranasal"
    | "ophthalmic"
    | "rectal"
    | "other"
    | "";
  duration: string;
  indication: string;
  indicationAr: string;
  instructions: string;
  instructionsAr: string;
  /** For staff only. */
  notes: string;
  status: "active" | "completed" | "stopped";
  shareToPatient: boolean;
  updatedAt: Iso;
  archivedAt: Iso | null;
};
