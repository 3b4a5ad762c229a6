// The last step of a restore: puts the records of a checked archive back into the clinic. All of it runs in one
// transaction.
//
// - An archive of the whole clinic takes its place. What stays as it is today says `STAYING` below, with `who-gets-in.ts`,
//   `stays-as-today.ts` and `hidden-today.ts`.
// - One of a patient or of some days adds what is missing: `merge-in.ts`. In charts that are here, `chart-texts.ts` puts texts
//   back for a patient's archive, and `missing-history.ts` for one of some days.
// - After both, `taken-back.ts` hides from patients what staff have taken back from them.
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Store } from "../../core/store.ts";
import { noteReturned } from "../../core/uploads.ts";
import { endSessions } from "../../identity/accounts.ts";
import { liveSeats } from "../../identity/people.ts";
import { countInvoicesOnFrom, lastInvoiceNo } from "../chart/visits.ts";
import { raiseAges } from "../patients/ages.ts";
import { joinPublicDentists } from "../site/public-dentists.ts";
import { journaledProfile } from "../staff/staff.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord } from "./archive.ts";
import type { CheckedArchive } from "./check-archive.ts";
import { rememberHidden } from "./hidden-today.ts";
import { addMissing, mergeIn } from "./merge-in.ts";
import { corrupt, recordsIn, withIds } from "./read-archive.ts";
import { conditionFor, exportedTables } from "./records.ts";
import { rememberWhatStays } from "./stays-as-today.ts";
import { storableReader } from "./storable.ts";
import { hideTakenBack } from "./taken-back.ts";
import { rememberWhoGetsIn } from "./who-gets-in.ts";

export function putBack(platform: Platform, who: Staff, archive: CheckedArchive): void {
  const lastNo = Math.max(lastInvoiceNo(platform, who.clinicId), archive.lastInvoiceNo);
  try {
    if (archive.scope === "full") replaceClinic(platform, who, archive, lastNo);
    else
      mergeIn(platform, who, {
        ...archive,
        records: recordsToWrite(platform, archive),
        lastInvoiceNo: lastNo,
      });
  } catch (error) {
    // Only somebody who made the archive up can bring records that don't fit together.
    throw breaksRule(error) ? corrupt() : error;
  }
  hideTakenBack(platform, who.clinicId);
  // Those in the archive are as old as it is.
  raiseAges(platform, who.clinicId);
  // Before the records are stored for good: if the server dies in between, no record is left without its file.
  for (const { waitingKey, ...file } of archive.returning) {
    noteReturned(platform, file);
    platform.files.finish(waitingKey, file.key);
  }
}

const SQLITE_CONSTRAINT = 19;
const breaksRule = (error: unknown) => (Object(error).errcode & 0xff) === SQLITE_CONSTRAINT;

/**
 * Records outside the archive name these. The log keeps its newer entries, whoever works here today stays, and so do the
 * accounts that patients have today, with their sessions and the alerts on their devices.
 */
const STAYING = ["clinics", "seats", "activity", "portalUsers"];

/**
 * Rows of these stay where nothing has changed, and are found by these keys. The texts of patients are indexed for the search,
 * which takes longer than all the rest together. What is known of a file is in no archive, and holds as long as the file stays.
 */
const KEPT_ROWS: Record<string, string> = { baselines: "patientId", patients: "id", uploads: "key" };

function replaceClinic(platform: Platform, who: Staff, archive: CheckedArchive, lastNo: number): void {
  const { store, files } = platform;
  const { clinicId } = who;
  const before = fileKeys(store, clinicId);
  const bringBackWhatStays = rememberWhatStays(platform, clinicId, archive.exportedAt);
  const hideAgain = rememberHidden(platform, who);
  const settleWhoGetsIn = rememberWhoGetsIn(platform, who, archive.jobId);

  signOthersOut(platform, who);
  const emptied: string[] = [];
  for (const table of exportedTables.toReversed()) {
    if (STAYING.includes(table.name) || KEPT_ROWS[table.name]) continue;
    store.run(`delete from ${table.name} where ${conditionFor(store, table, { clinicId })}`, { clinicId });
    emptied.push(table.name);
  }
  // Those that are still on their way are in no archive, but may have arrived in it.
  store.run("delete from uploads where clinicId = ? and awaitsRecord", clinicId);

  // With new ids, two rows may have the same key: a stranger can send one booking under another clinic's id as its `clientRef`,
  // and one under the id that takes its place. Then the later row is written over the earlier one.
  const write = writerFor(store, archive.newIds.size > 0 ? [] : emptied);
  const back = new Map(Object.keys(KEPT_ROWS).map((table) => [table, [] as unknown[]]));
  const people: ArchivedRecord[] = [];
  for (const record of recordsToWrite(platform, archive)) {
    if (["seats", "portalUsers"].includes(record.table)) people.push(record);
    if (record.table !== "portalUsers") write(record);
    back.get(record.table)?.push(record.row[KEPT_ROWS[record.table] ?? ""]);
  }
  removeAccountsWithout(store, clinicId, back.get("patients"));
  removeOthers(store, clinicId, back);
  addMissing(store, people);
  settleWhoGetsIn(people);
  countInvoicesOnFrom(platform, clinicId, lastNo);
  bringBackWhatStays();
  hideAgain();
  joinPublicDentists(platform, clinicId);
  store.afterwards(() => {
    const after = new Set(fileKeys(store, clinicId));
    for (const key of before) if (!after.has(key)) files.remove(key);
  });
}

/** Of patients who came after the archive. */
function removeAccountsWithout(store: Store, clinicId: string, patientIds: unknown[] = []): void {
  const others = "clinicId = :clinicId and patientId not in (select value from json_each(:patientIds))";
  const values = { clinicId, patientIds: JSON.stringify(patientIds) };
  store.run(
    `delete from portalSessions where portalUserId in (select id from portalUsers where ${others})`,
    values,
  );
  store.run(`delete from portalUsers where ${others}`, values);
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
function signOthersOut(platform: Platform, { clinicId, access }: Staff): void {
  for (const { userId } of liveSeats(platform, clinicId)) {
    if (userId) endSessions(platform, userId, access.sessionId);
  }
}

/** Refuses when a file that was here during the check has gone since, as after another restore. */
function* recordsToWrite({ files }: Platform, archive: CheckedArchive): Generator<ArchivedRecord> {
  const expected = new Set([...archive.lost, ...archive.returning.map(({ key }) => key)]);
  const { newIds } = archive;
  for (const archived of recordsIn(files, archive)) {
    const record = newIds.size > 0 ? withIds(archived, (id) => newIds.get(id) ?? id) : archived;
    const key = record.table === "uploads" && record.sha256 ? String(record.row.key) : null;
    if (key && !expected.has(key) && files.size(key) === null) throw new Refusal(409, "changed_meanwhile");
    yield record;
  }
}

/** Writes a record over the one with the same key. `emptied` are the tables in which there is nothing to write over. */
function writerFor(store: Store, emptied: string[]): (record: ArchivedRecord) => void {
  const read = storableReader(store);
  return (record) => {
    const one = read(record);
    if (!one) return;
    const { table, row, key, isThisOne } = one;
    // An `on conflict` clause would do it in one statement, but then the triggers that keep the patients' search current can't
    // replace.
    if (emptied.includes(table) || !store.get(`select 1 from ${table} where ${isThisOne}`, key)) {
      // Fails when another clinic has a record with this key.
      store.insert(table, row);
      return;
    }
    const changing = Object.keys(row).filter((name) => !(name in key) && mayChange(table, name));
    if (changing.length === 0) return;
    const changes = changing.map((name) => `${name} = :${name}`);
    const isChanged = changing.map((name) => `${name} is not :${name}`);
    const written = store.run(
      `update ${table} set ${changes.join(", ")} where ${isThisOne} and (${isChanged.join(" or ")})`,
      Object.fromEntries([...Object.keys(key), ...changing].map((name) => [name, row[name] ?? null])),
    );
    // The trigger in `ages.ts` deletes the day if only the age has changed, as when it was corrected on the day on which it grew.
    if (written > 0 && row.ageSince) store.update(table, String(row.id), { ageSince: row.ageSince });
  };
}

/**
 * Entries of the log stay as they were written. But what was undone since the archive is so no longer. Who works here, and
 * with which rights, is today's. Names come back, because a new platform doesn't know them.
 */
const CHANGING: Record<string, string[]> = {
  activity: ["undone"],
  seats: Object.values(journaledProfile),
};

/** A file that stays may have become smaller since the archive. */
const mayChange = (table: string, column: string) =>
  CHANGING[table]?.includes(column) ?? !(table === "uploads" && column === "bytes");
