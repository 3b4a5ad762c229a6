// Alerts for patients. The portal shows them.
import type { PatientAlert } from "../../../src/data/records/portal.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { patientRecords, patientsWithPhone } from "../patients/patients.ts";
import { type Push, pushToPatient } from "./push-sending.ts";

export const patientAlerts: Area = {
  name: "patient-alerts",
  tables: `
    create table if not exists patientAlerts (
      id text primary key, clinicId text not null, patientId text not null references patients (id),
      kind text not null, subject text, body text not null, bodyAr text not null,
      createdAt text not null, readAt text,
      -- the same for all patients who got one notice of the clinic
      noticeId text
    );
    create index if not exists alertsOfNotice on patientAlerts (noticeId);
    create index if not exists alertsOfPatient on patientAlerts (patientId, createdAt);
  `,
};

/** The kind of push for each of the clinic's decisions. */
const pushKinds: Record<NonNullable<PatientAlert["subject"]>, Pick<Push, "kind" | "news">> = {
  booking_approved: { kind: "booking_approved" },
  booking_declined: { kind: "booking_declined" },
  booking_canceled: { kind: "booking_cancelled" },
  booking_moved: { kind: "notification", news: "booking_moved" },
};

export type NewAlert = Pick<PatientAlert, "kind" | "subject" | "body" | "bodyAr">;

/** It stands in their list, unread unless it has a `readAt`, and nothing is pushed. */
export function listAlert(
  { store, clock }: Platform,
  clinicId: string,
  patientId: string,
  alert: NewAlert & { noticeId?: string; readAt?: string },
): string {
  const id = crypto.randomUUID();
  store.insert("patientAlerts", { ...alert, id, clinicId, patientId, createdAt: clock.iso() });
  return id;
}

/** For what patients have done themselves: it stands in their list, already read, and nothing is pushed. */
export function notePatient(platform: Platform, clinicId: string, patientId: string, alert: NewAlert): void {
  listAlert(platform, clinicId, patientId, { ...alert, readAt: platform.clock.iso() });
}

/**
 * Alerts the patient in the portal, and on the devices that get their alerts. There, news of a booking replaces what was shown
 * of it before, such as a reminder of a time that it no longer has.
 */
export function tellPatient(
  platform: Platform,
  clinicId: string,
  patientId: string,
  alert: NewAlert & { noticeId?: string },
  bookingId?: string,
): void {
  const id = listAlert(platform, clinicId, patientId, alert);
  // What both texts say, such as a typed reason, is pushed once.
  const english = alert.body.split("\n");
  const arabic = alert.bodyAr.split("\n").filter((line) => !english.includes(line));
  const body = [...arabic, ...english].join("\n").trim();
  pushToPatient(platform, patientId, {
    ...(alert.subject ? pushKinds[alert.subject] : { kind: "clinic_message" }),
    // News of a booking says itself whose it is.
    body: alert.subject ? body : toWhom(platform, clinicId, patientId, body),
    url: "/portal",
    tag: bookingId ?? id,
  });
}

/** Says for whom a message is, if others in the clinic have the patient's phone number. */
export function toWhom(platform: Platform, clinicId: string, patientId: string, message: string): string {
  const file = patientRecords.find(platform, clinicId, patientId);
  if (!file || patientsWithPhone(platform, clinicId, file.mobilePhone).length < 2) return message;
  const name = (isAr: boolean) => inLanguage(file.fullName, file.fullNameAr, isAr);
  return `إلى ${name(true)} · To ${name(false)}\n${message}`;
}
