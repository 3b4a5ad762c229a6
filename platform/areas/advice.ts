// Advice cards for patients.
import type { Area } from "../core/platform.ts";

/**
 * Creates the table of cards and adds no routes, so no request is answered here. The index finds
 * one patient's cards in the order in which they were made.
 */
export const advice: Area = {
  name: "advice",
  tables: `
    create table if not exists advice (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), kind text not null,
      title text not null, titleAr text not null, body text not null, bodyAr text not null,
      shareToPatient boolean not null, sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists adviceOfPatient on advice (patientId, createdAt);
  `,
};
