// What the staff are alerted to, and the cards a clinician keeps about coming work.
import type { Id, Iso } from "./session.ts";

export type Notification = {
  id: Id;
  type: "arrived" | "new_booking" | "change" | "chat" | "note" | "password";
  body: string;
  ref: string;
  refKind?: string | null;
  refAnnotationId?: Id | null;
  toStaffId: Id;
  audience: "direct" | "everyone" | "some" | "all_doctors";
  recipients: Id[];
  urgent: boolean;
  createdAt: Iso;
  readAt: Iso | null;
  doneAt: Iso | null;
  doneBy: Id | null;
  pinned: boolean;
  archiveReason?: "closed" | "dismissed" | null;
};

export type HighlightCard = {
  id: Id;
  clinicianId: Id;
  patientId: Id | null;
  title: string;
  titleAr: string;
  body: string;
  whenBucket: "previous" | "current" | "next";
  visibility: "private" | "shared" | "pinned";
  scheduledFor: Iso;
};
