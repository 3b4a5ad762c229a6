// What the staff write each other and their patients, and the patients' questions.
import type { Id, Iso, StaffMember } from "./session.ts";

/** Who gets what somebody of the staff writes. */
export const AUDIENCES = ["direct", "everyone", "all_doctors", "some"] as const;
export type Audience = (typeof AUDIENCES)[number];

/** "mx" is billing. */
export const COMMS_TOPICS = ["general", "schedule", "mx"] as const;

export type CommsMessage = {
  id: Id;
  clinicId: Id;
  fromId: Id;
  /** As it stood, also of somebody who has left the clinic. */
  fromName?: string | null;
  /** Whoever wrote it, or got it alone, when they have left the clinic. */
  former?: Pick<StaffMember, "id" | "fullName" | "fullNameAr">;
  toId: Id | null;
  audience: Audience;
  /** Of the audience "some". */
  recipients: Id[];
  patientId: Id | null;
  topic: (typeof COMMS_TOPICS)[number];
  body: string;
  bodyAr: string;
  urgent: boolean;
  resolved: boolean;
  /** The `ref` of the alert that it answers, or empty. */
  ref: string;
  replyTo: Id | null;
  createdAt: Iso;
};

export const QUERY_STATUSES = ["open", "answered", "closed"] as const;

/** One message of the thread between a patient and the clinic. */
export type PatientQuery = {
  id: Id;
  patientId: Id;
  authorRole: "patient" | "clinician";
  body: string;
  bodyAr: string;
  status: (typeof QUERY_STATUSES)[number];
  createdAt: Iso;
  replyTo: Id | null;
};

/** What the clinic tells patients in their app. */
export const NOTICE_KINDS = ["urgent", "note", "update"] as const;
export type NoticeKind = (typeof NOTICE_KINDS)[number];

/** In characters. */
export const LONGEST_NOTICE = 2000;
