// What the staff write each other, and the patients' questions.
import type { Id, Iso } from "./session.ts";

export type CommsMessage = {
  id: Id;
  clinicId: Id;
  fromId: Id;
  /** As it stood, also of somebody who has left the clinic. */
  fromName?: string | null;
  toId: Id | null;
  audience: "direct" | "everyone" | "all_doctors" | "some";
  /** Of the audience "some". */
  recipients: Id[];
  patientId: Id | null;
  /** "mx" is billing. */
  topic: "general" | "schedule" | "mx";
  body: string;
  bodyAr: string;
  urgent: boolean;
  resolved: boolean;
  /** The `ref` of the alert that it answers, or empty. */
  ref: string;
  replyTo: Id | null;
  createdAt: Iso;
};

/** One message of the thread between a patient and the clinic. */
export type PatientQuery = {
  id: Id;
  patientId: Id;
  authorRole: "patient" | "clinician";
  body: string;
  bodyAr: string;
  status: "open" | "answered" | "closed";
  createdAt: Iso;
  replyTo: Id | null;
};
