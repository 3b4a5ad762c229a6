// The patients' files.
import type { Area } from "../core/platform.ts";

/**
 * The stored file may change under a record: when a film becomes smaller, uploadKey names the new
 * upload, while key keeps its beginning and gets another ending. For a film in sections, segments
 * lists the parts in order.
 */
export const media: Area = {
  name: "media",
  tables: `
    create table if not exists media (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), type text not null, lane text, status text not null,
      bytes integer not null, key text not null unique, uploadKey text not null references uploads (key),
      contentType text, caption text not null default '', captionAr text not null default '',
      poster blob, videoMode json, segments json, sharedToPatient boolean not null default false,
      sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists mediaOfPatient on media (patientId, sortOrder);
  `,
};
