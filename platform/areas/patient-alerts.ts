// What the clinic tells its patients. The portal shows it.
import type { PatientAlert } from "../../src/data/records/portal.ts";
import type { Area, Platform } from "../core/platform.ts";

/**
 * An alert without a subject is allowed, but the body is needed in both languages. `readAt` is
 * null in a new row, since `tellPatient` doesn't set it.
 */
export const patientAlerts: Area = {
  name: "patient-alerts",
  tables: `
    create table if not exists patientAlerts (
      id text primary key, clinicId text not null, patientId text not null references patients (id),
      kind text not null, subject text, body text not null, bodyAr text not null,
      createdAt text not null, readAt text
    );
    create index if not exists alertsOfPatient on patientAlerts (patientId, createdAt);
  `,
};

export function tellPatient(
  { store, clock }: Platform,
  clinicId: string,
  patientId: string,
  alert: Pick<PatientAlert, "kind" | "subject" | "body" | "bodyAr">,
): void {
  // The alert is spread first, so the id, clinic, patient and time set here win over any such keys
  // in a wider object.
  store.insert("patientAlerts", {
    ...alert,
    id: crypto.randomUUID(),
    clinicId,
    patientId,
    createdAt: clock.iso(),
  });
}
