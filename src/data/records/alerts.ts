// What the staff are alerted to, and the cards a clinician keeps about coming work.
import type { NoteVisibility } from "./chart.ts";
import type { Audience } from "./messages.ts";
import type { Id, Iso } from "./session.ts";

/** Agreed name. In the order in which the archive's filter lists them. */
export const ALL_NOTIF_TYPES = [
  "arrived",
  "new_booking",
  "change",
  "chat",
  "note",
  "password",
  "username",
] as const;
export type NotificationType = (typeof ALL_NOTIF_TYPES)[number];

/** Those with a colleague's own words. */
export const WRITTEN_TYPES: readonly NotificationType[] = ["chat", "note"];

export type Notification = {
  id: Id;
  type: NotificationType;
  body: string;
  /** The booking, message, note, patient or request that it is about. */
  ref: string;
  /**
   * "patient" when it is about a patient. In alerts about notes, the note's id is in `refAnnotationId` when this is set;
   * "unknown" when there is no id at all.
   */
  refKind?: string | null;
  refAnnotationId?: Id | null;
  /** Of a booking the person it is for; of a chat or note the person who wrote it. */
  toStaffId: Id;
  /** Of a message to one colleague: who wrote it, in both languages, as `nameInAlert` has it. */
  writer?: string;
  audience: Audience;
  /** Of the audience "some". */
  recipients: Id[];
  urgent: boolean;
  createdAt: Iso;
  readAt: Iso | null;
  doneAt: Iso | null;
  doneBy: Id | null;
  pinned: boolean;
  /** Only in the archive. */
  archiveReason?: "closed" | "dismissed" | null;
};

/** Only the one to whom it was written has this alert. */
export const isToOneColleague = ({ type, audience }: Pick<Notification, "type" | "audience">): boolean =>
  type === "chat" && audience === "direct";

/** A colleague's urgent message. It may say why a treatment must not begin, so nobody should have to look for it. */
export const isWarning = ({ type, urgent }: Pick<Notification, "type" | "urgent">): boolean =>
  type === "chat" && urgent;

export type HighlightCard = {
  id: Id;
  clinicianId: Id;
  patientId: Id | null;
  title: string;
  titleAr: string;
  body: string;
  whenBucket: "previous" | "current" | "next";
  visibility: NoteVisibility;
  scheduledFor: Iso;
};
