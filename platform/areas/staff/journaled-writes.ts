// Adds the entries of the activity log for the staff's writes. `journaled-routes.ts` says which, and what they tell.
import { isSame } from "../../../src/data/is-same.ts";
import { nameInAlert } from "../../../src/data/tables/alert-parts.ts";
import { dayKeyInTz, fmtDateTimeInTz, localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import type { Platform } from "../../core/platform.ts";
import type { Around, Call } from "../../core/route.ts";
import type { SqlValue } from "../../core/store.ts";
import { type Activity, changesOf, journal } from "./activity.ts";
import { type Journaled, type Row, sqlOf } from "./journaled-records.ts";
import { journaledRoutes, onceADay } from "./journaled-routes.ts";
import type { Staff } from "./staff-access.ts";

/** Compares the record before and after the write. */
export const journalWrite: Around<Staff> = (route, call, work) => {
  const journaled = journaledRoutes[route];
  if (!journaled || journaled === "own") return work();
  const before = readRecord(call, journaled);
  const last = lastEntry(call.platform);
  const answer = work();
  // Otherwise the route's own code has told more than this can.
  if (lastEntry(call.platform) === last) {
    const entry = entryOf(call, journaled, before, readRecord(call, journaled));
    if (entry && !isToldToday(call, entry)) journal(call.platform, call.who.clinicId, call.who, entry);
  }
  return answer;
};

const lastEntry = ({ store }: Platform) =>
  store.get<{ last: number | null }>("select max(rowid) as last from activity")?.last;

/** Columns that every write changes, also one that says nothing new. */
const NOTED = ["updatedAt", "since", "sinceNotedAt", "confirmedAt", "unseenFrom"];

/** Undefined while there is none, and once it is deleted. */
function readRecord({ platform, who, path }: Call<Staff>, journaled: Journaled): Row | undefined {
  const sql = sqlOf(journaled);
  const known: Record<string, SqlValue> = { ...path, clinicId: who.clinicId, seatId: who.seatId };
  const named = [...sql.matchAll(/:(\w+)/g)].map(([, name = ""]) => [name, known[name] ?? null]);
  const row = platform.store.get<Row>(sql, Object.fromEntries(named));
  if (!row || row.archivedAt || row.archived) return undefined;
  return Object.fromEntries(Object.entries(row).filter(([column]) => !NOTED.includes(column)));
}

function entryOf(
  { platform, who }: Call<Staff>,
  journaled: Journaled,
  found: Row | undefined,
  after: Row | undefined,
): Activity | undefined {
  const now = after ?? found;
  if (!now || isSame(found, after)) return undefined;
  // Where a route adds a record, the table's newest is read: before the write that was another one.
  const before = after && found?.id !== after.id ? undefined : found;
  if (now.isPrivate && (!before || before.isPrivate)) return undefined;
  const {
    entityType,
    idColumn = "id",
    names,
    isChosen,
    count,
    tells = {},
    made,
    changed,
    moved,
    removed,
  } = journaled;
  const isChanged = before && after;
  const inNoPlace = (row: Row) => ({ ...row, sortOrder: null });
  const isMoved = isChanged && isSame(inNoPlace(before), inNoPlace(after));
  const told = isMoved ? (moved ?? changed) : isChanged ? changed : after ? made : removed;
  const action = typeof told === "function" ? told(now, before ?? {}) : told;
  if (!action) return undefined;
  // A press that moves an item of a list also moves its neighbour, in a request of its own. Both are one change of the list.
  if (isMoved) return { action, entityType, entityId: who.clinicId };
  // Some names are stored with every letter, so the new one may be half typed.
  const named = isChanged && !isChosen ? before : now;
  const name = names && nameInAlert(String(named[names[0]] ?? ""), String(named[names[1]] ?? ""));
  const zone = clinicZone(platform, who.clinicId);
  const forPeople = (row: Row) =>
    Object.fromEntries(Object.entries(row).map(([column, value]) => [column, readable(value, zone)]));
  return {
    action,
    entityType,
    entityId: String(now[idColumn]),
    ref: name && count ? `${name} · ×${now[count]}` : name || null,
    changes: isChanged ? changesOf(tells, forPeople(before), forPeople(after)) : undefined,
  };
}

/** Nothing typed is the same as nothing there. */
function readable(value: unknown, zone: string): unknown {
  if (value === "") return null;
  const isInstant = typeof value === "string" && /^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(value);
  return isInstant ? fmtDateTimeInTz(value, zone) : value;
}

/**
 * Reads only today's part of the index. It is named, because SQLite would rather read the whole log: most of it is of one
 * clinic.
 */
function isToldToday({ platform, who }: Call<Staff>, { action, entityType, entityId, changes }: Activity) {
  if (changes || !onceADay.includes(action)) return false;
  const zone = clinicZone(platform, who.clinicId);
  const midnight = localInputToISO(`${dayKeyInTz(platform.clock.iso(), zone)}T00:00`, zone) ?? "";
  const told = platform.store.get(
    `select 1 from activity indexed by activityByTime where clinicId = ? and at >= ? and actorId = ? and impersonatedByEmail is ?
       and entityType = ? and entityId = ?`,
    ...[who.clinicId, midnight, who.seatId, who.operatorEmail, entityType ?? null, entityId ?? null],
  );
  return told !== undefined;
}
