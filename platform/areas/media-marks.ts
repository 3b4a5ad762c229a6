// Marks that the staff draw on images.
import type { Area } from "../core/platform.ts";

/**
 * A mark belongs to one file of the clinic. It starts as not shared, so a patient's view must
 * depend on sharedToPatient being set.
 */
export const mediaMarks: Area = {
  name: "media-marks",
  tables: `
    create table if not exists mediaMarks (
      id text primary key, clinicId text not null references clinics (id), mediaId text not null references media (id),
      shape json not null, sharedToPatient boolean not null default false, createdAt text not null, archivedAt text
    );
    create index if not exists marksOfMedia on mediaMarks (mediaId);
  `,
};
