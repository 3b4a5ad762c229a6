// The last step of a restore: puts the records of a checked archive back into the clinic. All of it runs in one
// transaction.
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { SqlValue, Store } from "../../core/store.ts";
import { noteReturned, storageUsage } from "../../core/uploads.ts";
import { endSessions } from "../../identity/accounts.ts";
import { liveSeats } from "../../identity/people.ts";
import { countInvoicesOnFrom, giveInvoiceNo, lastInvoiceNo } from "../chart/visits.ts";
import { endPortalSessions } from "../portal/end-sessions.ts";
import { joinPublicDentists } from "../site/public-dentists.ts";
import { journaledProfile } from "../staff/staff.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord } from "./archive.ts";
import type { CheckedArchive } from "./check-archive.ts";
import { corrupt, recordsIn } from "./read-archive.ts";
import { conditionFor, exportedTables, type Row } from "./records.ts";
import { rememberTodays } from "./todays-people.ts";

type Owner = Pick<Staff, "clinicId" | "seatId" | "access">;

/** An archive of the whole clinic takes its place. One of a patient or of some days is only merged in. */
export function putBack(platform: Platform, who: Owner, archive: CheckedArchive): void {
  const lastNo = Math.max(lastInvoiceNo(platform, who.clinicId), archive.lastInvoiceNo);
  try {
    if (archive.scope === "full") replaceClinic(platform, who, archive, lastNo);
    else mergeIn(platform, who, archive, lastNo);
  } catch (error) {
    // Only somebody who made the archive up can bring records that don't fit together.
    throw breaksRule(error) ? corrupt() : error;
  }
  // Before the records are stored for good: if the server dies in between, no record is left without its file.
  for (const { waitingKey, ...file } of archive.returning) {
    noteReturned(platform, file);
    platform.files.finish(waitingKey, file.key);
  }
}

const SQLITE_CONSTRAINT = 19;
const SQLITE_CONSTRAINT_UNIQUE = 2067;
const breaksRule = (error: unknown) => (Object(error).errcode & 0xff) === SQLITE_CONSTRAINT;
const isTaken = (error: unknown) => Object(error).errcode === SQLITE_CONSTRAINT_UNIQUE;

/** Records outside the archive name these. The log keeps its newer entries, and whoever works here today stays. */
const STAYING = ["clinics", "seats", "activity"];

/**
 * Rows of these stay where nothing has changed, and are found by these keys. The texts of patients are indexed for the search,
 * which takes longer than all the rest together. What is known of a file is in no archive, and holds as long as the file stays.
 */
const KEPT_ROWS: Record<string, string> = { baselines: "patientId", patients: "id", uploads: "key" };

function replaceClinic(platform: Platform, who: Owner, archive: CheckedArchive, lastNo: number): void {
  const { store, files } = platform;
  const { clinicId } = who;
  const before = fileKeys(store, clinicId);
  const bringBackTodays = rememberTodays(platform, clinicId, archive.exportedAt);

  signOthersOut(platform, who);
  store.run(
    "delete from portalSessions where portalUserId in (select id from portalUsers where clinicId = ?)",
    clinicId,
  );
  const emptied: string[] = [];
  for (const table of exportedTables.toReversed()) {
    if (STAYING.includes(table.name) || KEPT_ROWS[table.name]) continue;
    store.run(`delete from ${table.name} where ${conditionFor(store, table, { clinicId })}`, { clinicId });
    emptied.push(table.name);
  }
  // Those that are still on their way are in no archive, but may have arrived in it.
  store.run("delete from uploads where clinicId = ? and awaitsRecord", clinicId);

  const write = writerFor(store, emptied);
  const back = new Map(Object.keys(KEPT_ROWS).map((table) => [table, [] as unknown[]]));
  for (const record of recordsToWrite(platform, archive)) {
    write(record);
    back.get(record.table)?.push(record.row[KEPT_ROWS[record.table] ?? ""]);
  }
  removeOthers(store, clinicId, back);
  countInvoicesOnFrom(platform, clinicId, lastNo);
  bringBackTodays();
  joinPublicDentists(platform, clinicId);
  store.afterwards(() => {
    const after = new Set(fileKeys(store, clinicId));
    for (const key of before) if (!after.has(key)) files.remove(key);
  });
}

/** The rows that came after the archive. */
function removeOthers(store: Store, clinicId: string, back: Map<string, unknown[]>): void {
  const ofClinic: Record<string, string> = {
    baselines: "patientId in (select id from patients where clinicId = :clinicId)",
  };
  for (const [table, keys] of back) {
    store.run(
      `delete from ${table} where ${ofClinic[table] ?? "clinicId = :clinicId"}
         and ${KEPT_ROWS[table]} not in (select value from json_each(:keys))`,
      { clinicId, keys: JSON.stringify(keys) },
    );
  }
}

const fileKeys = (store: Store, clinicId: string): string[] =>
  store.all<{ key: string }>("select key from uploads where clinicId = ?", clinicId).map(({ key }) => key);

/** Other screens show a clinic that is no longer there, also on the owner's own devices. People sign in again as before. */
function signOthersOut(platform: Platform, { clinicId, access }: Owner): void {
  for (const { userId } of liveSeats(platform, clinicId)) {
    if (userId) endSessions(platform, userId, access.sessionId);
  }
}

/** Brings back what is missing and what has changed. */
function mergeIn(platform: Platform, { clinicId }: Owner, archive: CheckedArchive, lastNo: number): void {
  const { store } = platform;
  const before = storageUsage(platform, clinicId);
  const write = writerFor(store);
  const renumbered: string[] = [];
  for (const record of recordsToWrite(platform, archive)) {
    // The file may come back with another phone number, which is half of the patient's sign-in.
    if (record.table === "patients" && !record.isOnlyNamed)
      endPortalSessions(platform, String(record.row.id));
    try {
      write(record);
    } catch (error) {
      const other = isTaken(error) ? withoutPlace[record.table]?.(record.row) : undefined;
      if (other === undefined) throw error;
      if (other) write({ ...record, row: other });
      if (record.table === "visits") renumbered.push(String(record.row.id));
    }
  }
  countInvoicesOnFrom(platform, clinicId, lastNo);
  for (const id of renumbered) giveInvoiceNo(platform, id);
  const after = storageUsage(platform, clinicId);
  if (after.usedBytes > Math.max(before.usedBytes, after.quotaBytes))
    throw new Refusal(507, "storage_full", after);
}

/** What comes back where a newer record has taken the number or the place; null for nothing. */
const withoutPlace: Record<string, (row: Row) => Row | null> = {
  visits: (row) => ({ ...row, invoiceNo: null }),
  planSteps: (row) => ({ ...row, archivedAt: row.archivedAt ?? row.createdAt }),
  portalUsers: () => null,
};

/** Refuses when a file that was here during the check has gone since, as after another restore. */
function* recordsToWrite({ files }: Platform, archive: CheckedArchive): Generator<ArchivedRecord> {
  const expected = new Set([...archive.lost, ...archive.returning.map(({ key }) => key)]);
  for (const record of recordsIn(files, archive)) {
    const key = record.table === "uploads" && record.sha256 ? String(record.row.key) : null;
    if (key && !expected.has(key) && files.size(key) === null) throw new Refusal(409, "changed_meanwhile");
    yield record;
  }
}

/** Rights that nobody at a clinic can give: an owner could write them into an archive. */
const NEVER_FROM_ARCHIVES: Record<string, string[]> = {
  seats: ["isOwner", "isStudioContentAdmin"],
  siteBrands: ["host", "korvaleUrl"],
};

type Column = { name: string; type: string; notnull: number; pk: number };

/**
 * Writes a record over the one with the same key. Names of tables and columns come from the store alone. An `on conflict`
 * clause would do it in one statement, but then the triggers that keep the patients' search current can't replace.
 * `emptied` are the tables in which there is nothing to write over.
 */
function writerFor(store: Store, emptied: string[] = []): (record: ArchivedRecord) => void {
  const tables = new Map(
    exportedTables.map(({ name, without = [] }) => {
      const left = [...without, ...(NEVER_FROM_ARCHIVES[name] ?? [])];
      const columns = store
        .all<Column>('select name, type, "notnull", pk from pragma_table_info(?)', name)
        .filter((column) => !left.includes(column.name));
      const keys = columns.filter(({ name, pk }) => pk || name === "clinicId");
      return [name, { columns, keys, isThisOne: keys.map(({ name }) => `${name} = :${name}`).join(" and ") }];
    }),
  );
  return ({ table, row, isOnlyNamed }) => {
    const known = tables.get(table);
    // An older version of the platform may have had tables and columns that are gone, and not yet those of today.
    if (!known) return;
    const { columns, keys, isThisOne } = known;
    // With a part of its key, a record would be written over many others, and not only this clinic's.
    if (keys.some(({ name }) => typeof row[name] !== "string")) throw corrupt();
    const given = columns.filter(({ name }) => row[name] !== undefined);
    const read = (some: Column[]) =>
      Object.fromEntries(some.map((column) => [column.name, storedValue(column, row[column.name])]));
    const key = read(keys);
    if (!emptied.includes(table) && store.get(`select 1 from ${table} where ${isThisOne}`, key)) {
      const changing = isOnlyNamed ? [] : given.filter(({ name, pk }) => !pk && mayChange(table, name));
      if (changing.length === 0) return;
      const changes = changing.map(
        ({ name }) => `${name} = ${name === "invoiceNo" ? KEPT_NUMBER : `:${name}`}`,
      );
      const isChanged = changing.map(({ name }) => `${name} is not :${name}`).join(" or ");
      store.run(`update ${table} set ${changes.join(", ")} where ${isThisOne} and (${isChanged})`, {
        ...key,
        ...read(changing),
      });
    } else {
      // Fails when another clinic has a record with this key.
      store.insert(table, read(given));
    }
  };
}

/** An invoice may be on paper with its number. */
const KEPT_NUMBER = "coalesce(invoiceNo, :invoiceNo)";

/**
 * Entries of the log stay as they were written. But what was undone since the archive is so no longer. Who works here, and
 * with which rights, is today's. Names come back, because a new platform doesn't know them.
 */
const CHANGING: Record<string, string[]> = {
  activity: ["undone"],
  seats: Object.values(journaledProfile),
};

/**
 * Patients who were shut out of the portal stay out, and nobody is reminded of a visit twice. A file that stays may have become
 * smaller since the archive.
 */
const TODAYS: Record<string, string> = {
  portalUsers: "status",
  reservations: "remindedAt",
  uploads: "bytes",
};

const mayChange = (table: string, column: string) =>
  CHANGING[table]?.includes(column) ?? TODAYS[table] !== column;

const FITS: Record<string, (value: unknown) => boolean> = {
  text: (value) => typeof value === "string",
  integer: Number.isFinite,
  real: Number.isFinite,
  boolean: (value) => typeof value === "boolean",
};

/** SQLite itself would keep a text in a column of numbers, and whoever counts with it later would fail. */
function storedValue({ type, notnull }: Column, value: unknown): SqlValue {
  const kind = type.toLowerCase();
  if (kind === "json") return value === null && !notnull ? null : JSON.stringify(value);
  if (value !== null && !FITS[kind]?.(value)) throw corrupt();
  return value as SqlValue;
}
