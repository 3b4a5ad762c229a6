// What the staff write each other.
import type { Area } from "../core/platform.ts";

/**
 * Contributes a table and no routes. `toId` may be null because a message can go to a group. The
 * index fits reading one clinic's messages by time, as ISO dates sort as text.
 */
export const messages: Area = {
  name: "messages",
  tables: `
    create table if not exists comms (
      id text primary key, clinicId text not null references clinics (id), fromId text not null, toId text,
      audience text not null, recipients json not null, patientId text, topic text not null, body text not null,
      bodyAr text not null, urgent boolean not null, resolved boolean not null default false, ref text not null,
      replyTo text, createdAt text not null, archivedAt text
    );
    create index if not exists commsOfClinic on comms (clinicId, createdAt);
  `,
};
