// Cards about coming work, which no page shows. Archives have them, and bring them back.
import type { Area } from "../../core/platform.ts";

export const highlights: Area = {
  name: "highlights",
  tables: `
    create table if not exists highlights (
      id text primary key, clinicId text not null references clinics (id), clinicianId text not null,
      patientId text references patients (id), title text not null, titleAr text not null, body text not null,
      whenBucket text not null, visibility text not null, scheduledFor text not null, archivedAt text
    );
    create index if not exists highlightsOfPatient on highlights (patientId);
  `,
};
