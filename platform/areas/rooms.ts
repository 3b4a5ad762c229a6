// Treatment rooms and the day schedule of rooms, assistants and equipment.
import type { Area } from "../core/platform.ts";

/**
 * Creating the tables again leaves existing ones as they are. Only clinicId is declared as a
 * reference: roomId, staffId, itemId and patientId are plain texts, and the database doesn't check
 * that they name anything.
 */
export const rooms: Area = {
  name: "rooms",
  tables: `
    create table if not exists clinicRooms (
      id text primary key, clinicId text not null references clinics (id), name text not null, nameAr text,
      createdAt text not null, archivedAt text
    );
    create table if not exists scheduleEntries (
      id text primary key, clinicId text not null references clinics (id), kind text not null,
      roomId text, staffId text, itemId text, subject text, patientId text,
      startsAt text not null, endsAt text, units real, note text, archivedAt text
    );
    create index if not exists scheduleOfClinic on scheduleEntries (clinicId, startsAt);
  `,
};
