// Patients ask, clinicians answer: one thread for each patient.
import type { Area } from "../core/platform.ts";

/**
 * Both indexes end in `createdAt`, so one patient's thread and a whole clinic's messages can each
 * be read in order of time. A message needs its text in both languages, while `replyTo` may be
 * null.
 */
export const patientQueries: Area = {
  name: "patient-queries",
  tables: `
    create table if not exists patientQueries (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), authorRole text not null, body text not null,
      bodyAr text not null, status text not null, createdAt text not null, replyTo text, archivedAt text
    );
    create index if not exists queriesOfPatient on patientQueries (patientId, createdAt);
    create index if not exists queriesOfClinic on patientQueries (clinicId, createdAt);
  `,
};
