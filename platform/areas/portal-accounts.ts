// The patients' own accounts, as the staff issue and suspend them.
import type { Area } from "../core/platform.ts";

/**
 * The unique patientId gives a patient one account at most, and an archived one still counts.
 * Usernames ignore case within a clinic, so "Sara1" clashes with "sara1" there, while another
 * clinic may have the same name.
 */
export const portalAccounts: Area = {
  name: "portal-accounts",
  tables: `
    create table if not exists portalUsers (
      id text primary key, clinicId text not null references clinics (id),
      patientId text not null unique references patients (id), username text not null collate nocase,
      status text not null, createdAt text not null, archivedAt text, unique (clinicId, username)
    );
    create table if not exists portalSessions (
      tokenHash text primary key, portalUserId text not null references portalUsers (id),
      startedAt text not null, expiresAt text not null
    ) without rowid;
    create index if not exists sessionsOfPortalUser on portalSessions (portalUserId);
  `,
};
