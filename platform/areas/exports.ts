// Exports of the clinic's data.
import type { Area } from "../core/platform.ts";

/**
 * Contributes only the table of export jobs and an index for a clinic's jobs by time. `from` and
 * `to` are SQL keywords, so these two column names are quoted.
 */
export const exports: Area = {
  name: "exports",
  tables: `
    create table if not exists exportJobs (
      id text primary key, clinicId text not null references clinics (id), scope text not null, format text not null,
      contractVersion text not null, patientId text, "from" text, "to" text, status text not null,
      expiresAt text, error text, createdAt text not null, archivedAt text
    );
    create index if not exists exportsOfClinic on exportJobs (clinicId, createdAt);
  `,
};
