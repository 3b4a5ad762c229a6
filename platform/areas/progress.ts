// Series of dated photos that show how a treatment goes on.
import type { Area } from "../core/platform.ts";

/**
 * An image doesn't hold a picture itself but points to one in `media`, and adds its date, stage
 * and place in the album. It isn't shared with the patient unless that is set. Changing a column
 * here leaves an existing table as it is, because of `if not exists`.
 */
export const progress: Area = {
  name: "progress",
  tables: `
    create table if not exists albums (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), title text not null, titleAr text not null,
      createdAt text not null, archivedAt text
    );
    create table if not exists progressImages (
      id text primary key, clinicId text not null references clinics (id), albumId text not null references albums (id),
      mediaId text not null references media (id), capturedOn text not null,
      stageLabel text not null default '', stageLabelAr text not null default '',
      caption text not null default '', captionAr text not null default '', sortOrder integer not null,
      sharedToPatient boolean not null default false, archivedAt text
    );
    create index if not exists imagesOfAlbum on progressImages (albumId, sortOrder);
  `,
};
