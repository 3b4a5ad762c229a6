// The activity log: who did what in the clinic. Most entries are made by `journaled-writes.ts`, which compares a record
// before and after a write. Writes that know more to tell, and those of patients, add their own here, in their transaction.
// No entry is ever deleted: restores find out here which archives are newer than the machine (`exports/who-gets-in.ts`).
import type { ActivityAction, ActivityField } from "../../../src/data/tables/activity-words.ts";
import { nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { inLanguage } from "../../../src/data/tables/in-language.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Staff } from "./staff-access.ts";

export type Activity = {
  action: ActivityAction | `undo.${string}`;
  entityType?: string | null;
  entityId?: string | null;
  /** The name people use for it: a booking's code, an invoice's number. */
  ref?: string | null;
  changes?: Changes;
  /** The id of the entry that this one reverses. */
  undoOf?: string;
};

/** Staff, or the patient in whose portal it was done. Null for the system and for visitors of the public site. */
export type Actor = Pick<Staff, "seatId" | "operatorEmail"> | { patientId: string } | null;

/** With values for people to read. */
export type Changes = Partial<Record<ActivityField, { before: unknown; after: unknown }>>;

export const activity: Area = {
  name: "activity",
  tables: `
    create table if not exists activity (
      id text primary key, clinicId text not null, at text not null, action text not null,
      actorId text, actorName text, entityType text, entityId text, ref text, changes json,
      undone boolean not null default false, undoOf text, impersonatedByEmail text,
      -- In whose portal it was done. Earlier versions didn't note that.
      inPortalOf text,
      -- Whether \`changes\` has all that changed. Earlier versions left out a service's price and duration.
      isWhole boolean not null default false
    );
    drop index if exists activityOfClinic;
    -- Every filter of the log reads this index alone, which is several times faster.
    create index if not exists activityByTime on activity (clinicId, at, action, actorId);
  `,
};

export function journal(platform: Platform, clinicId: string, who: Actor, entry: Activity): void {
  const { store, clock } = platform;
  const seat = who && "seatId" in who ? who : null;
  store.insert("activity", {
    ...entry,
    isWhole: true,
    id: crypto.randomUUID(),
    clinicId,
    at: clock.iso(),
    actorId: seat?.seatId ?? null,
    actorName: seat && nameOfSeat(platform, seat.seatId),
    impersonatedByEmail: seat?.operatorEmail ?? null,
    inPortalOf: who && "patientId" in who ? who.patientId : null,
  });
}

/**
 * What differs between two states of a record; undefined when nothing does. `fields` has the record's property for each
 * name in the log.
 */
export function changesOf<Name extends string>(
  fields: Partial<Record<ActivityField, Name>>,
  before: { [Field in Name]?: unknown },
  after: { [Field in Name]?: unknown },
): Changes | undefined {
  const changed = Object.entries(fields).filter(([, name]) => before[name] !== after[name]);
  if (changed.length === 0) return undefined;
  return Object.fromEntries(
    changed.map(([field, name]) => [field, { before: before[name], after: after[name] }]),
  );
}

/** What an alert about this person begins with. */
export const seatInAlert = (platform: Platform, seatId: string): string =>
  nameInAlert(nameOfSeat(platform, seatId), nameOfSeat(platform, seatId, true));

/** The person's present name. Records store a copy, so they keep the name that their author had. */
export function nameOfSeat({ store }: Platform, seatId: string | null, isAr = false): string {
  const seat = store.get<{ fullName: string; fullNameAr: string }>(
    "select fullName, fullNameAr from seats where id = ?",
    seatId,
  );
  return inLanguage(seat?.fullName, seat?.fullNameAr, isAr);
}
