// Fields that the staff add to the sections of the examination.
import type { Area } from "../core/platform.ts";

/**
 * fieldKey is unique across the whole table, archived rows and other clinics included, so a key
 * can't be used twice. patientId may be null.
 */
export const sectionLabels: Area = {
  name: "section-labels",
  tables: `
    create table if not exists sectionLabels (
      id text primary key, clinicId text not null references clinics (id), sectionKey text not null,
      fieldKey text not null unique, label text not null, scope text not null, patientId text references patients (id),
      sortOrder integer not null, createdAt text not null, archivedAt text
    );
    create index if not exists sectionLabelsOfClinic on sectionLabels (clinicId);
  `,
};
