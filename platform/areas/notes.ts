// Staff notes on patients, and who sees them.
import type { Area } from "../core/platform.ts";

/**
 * Creates the tables for notes and for hiding them, and adds no routes. The key of hiddenNotes
 * allows a note and a seat to be paired once. Both indexes end in createdAt, so a patient's or a
 * clinic's notes can be read in order of time.
 */
export const notes: Area = {
  name: "notes",
  tables: `
    create table if not exists notes (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null references patients (id), authorId text not null, authorName text not null,
      body text not null, visibility text not null, createdAt text not null, forReception boolean not null,
      sharedWith json not null, visitFrom json, visitTo json, archivedAt text
    );
    create index if not exists notesOfPatient on notes (patientId, createdAt);
    create index if not exists notesOfClinic on notes (clinicId, createdAt);
    create table if not exists hiddenNotes (
      noteId text not null references notes (id), seatId text not null, primary key (noteId, seatId)
    ) without rowid;
  `,
};
