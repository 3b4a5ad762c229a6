// Merges an archive of a patient or of some days into the clinic. What is here is newer: the archive adds what is missing or
// was deleted, and replaces nothing, but see `bringArrivalBack`. Only a patient's own archive also puts the texts of their chart
// back, see `chart-texts.ts`. One of some days fills their history sheet up, see `missing-history.ts`.
import { phoneKey } from "../../../src/data/tables/phones.ts";
import type { Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Store } from "../../core/store.ts";
import { removeUpload, replaceFiles, storageUsage } from "../../core/uploads.ts";
import { countInvoicesOnFrom, giveInvoiceNo } from "../chart/visits.ts";
import { fileKeysOf, type StoredMedia } from "../media/media-records.ts";
import { closePortal } from "../portal/accounts.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { ArchivedRecord, ArchiveLabel } from "./archive.ts";
import { putTextsBack } from "./chart-texts.ts";
import { addMissingHistory, withLaterHistory } from "./missing-history.ts";
import type { Row } from "./records.ts";
import { type Storable, storableReader } from "./storable.ts";
import { SHARING } from "./taken-back.ts";
import { tellsOfArchive } from "./who-gets-in.ts";

type PartOfClinic = {
  scope: ArchiveLabel["scope"];
  exportedAt: string;
  records: Iterable<ArchivedRecord>;
  /** The highest that the clinic or the archive knows. */
  lastInvoiceNo: number;
};

export function mergeIn(platform: Platform, who: Staff, archive: PartOfClinic): void {
  const { store } = platform;
  const before = storageUsage(platform, who.clinicId);
  const read = storableReader(store);
  const added = new Set<unknown>();
  const addedFiles = new Set<unknown>();
  const renumbered: string[] = [];
  const withOtherPhone = new Set<unknown>();
  const records = archive.scope === "range" ? withLaterHistory(platform, who, archive) : archive.records;
  for (const record of records) {
    const one = read(record);
    if (!one || tellsOfArchive(record)) continue;
    const { table, row } = record;
    const here = findHere(store, one);
    // A film that was made smaller since then, for the first time or again, keeps the files that it has here.
    if (table === "media" && here && here.uploadKey !== row.uploadKey) {
      // `segments` names them within addresses, such as clinic/KEY.mp4.
      const itsFiles = JSON.stringify([row.uploadKey, row.segments]).match(/[\w-]+/g) ?? [];
      for (const key of itsFiles) if (addedFiles.delete(key)) removeUpload(platform, key);
    }
    if (here) {
      if (archive.scope === "patient") putTextsBack(platform, who, record, here);
      else if (table === "baselines") addMissingHistory(platform, who, row, here);
      if (table === "patients" && !isSamePhone(row, here)) withOtherPhone.add(here.id);
      if (table === "visits" && !bringNumberBack(store, one, here)) renumbered.push(String(here.id));
      // An older archive of the whole clinic has brought it back, but its room may be somebody else's by now.
      if (table === "scheduleEntries" && !here.archivedAt) {
        store.update(table, String(here.id), { archivedAt: one.row.archivedAt });
      }
      if (table === "reservations" && added.has(row.arrivalVisitId)) bringArrivalBack(store, one, here);
    }
    if (here && !isDeletedSince(table, row, here)) continue;
    // Whoever had hidden a note that is here has shown it again.
    if (table === "hiddenNotes" && !added.has(row.noteId)) continue;
    // Staff took the photo off and put it there again.
    if (table === "progressImages" && isInSeries(store, row.mediaId)) continue;

    if (here && table === "visits") bringVisitBack(store, here);
    else if (here) {
      bringBack(store, one);
      if (table === "media") replaceFiles(platform, [], fileKeysOf(platform, here as StoredMedia));
    } else {
      if (table === "uploads") addedFiles.add(row.key);
      else added.add(row.id);
      const isWhole = add(store, one);
      if (!isWhole && table === "visits") renumbered.push(String(row.id));
      if (table === "portalUsers" && withOtherPhone.has(row.patientId))
        closePortal({ platform, who }, String(row.patientId), true);
    }
  }
  countInvoicesOnFrom(platform, who.clinicId, archive.lastInvoiceNo);
  for (const id of renumbered) giveInvoiceNo(platform, id);
  const after = storageUsage(platform, who.clinicId);
  if (after.usedBytes > Math.max(before.usedBytes, after.quotaBytes))
    throw new Refusal(507, "storage_full", after);
}

const isSamePhone = (one: Row, other: Row): boolean =>
  phoneKey(String(one.mobilePhone)) === phoneKey(String(other.mobilePhone));

/** Changes nothing that is here. */
export function addMissing(store: Store, records: ArchivedRecord[]): void {
  const read = storableReader(store);
  for (const record of records) {
    const one = read(record);
    if (one && !findHere(store, one)) add(store, one);
  }
}

function findHere(store: Store, { table, key, isThisOne }: Storable): Row | undefined {
  // Of a file that no record has named yet, the archive knows more: it would soon be deleted here.
  if (table === "uploads") store.run(`delete from uploads where ${isThisOne} and awaitsRecord`, key);
  return store.get<Row>(`select * from ${table} where ${isThisOne}`, key);
}

/**
 * What staff have taken off a list stays off: a bill, the medicines, the cards of coming work, the stock, the rooms and their
 * day. Bills and what was paid come back with a deleted visit.
 */
const TAKEN_OFF = [
  ...["mxItems", "payments", "regimens", "highlights"],
  ...["inventoryItems", "clinicRooms", "scheduleEntries", "seats"],
];

function isDeletedSince(table: string, row: Row, here: Row): boolean {
  const mark = deletionMark(table);
  // The visit of an arrival that was taken back is none that was deleted.
  return !TAKEN_OFF.includes(table) && !here.isTakenBack && Boolean(here[mark]) && !row[mark];
}

/** A removed file stays too, but takes up none of the clinic's room. */
const deletionMark = (table: string) => (table === "uploads" ? "releasedAt" : "archivedAt");

/**
 * Patients don't see it until staff share it anew. Where another step has the place in the treatment plan by now, this one stays
 * in its history.
 */
function bringBack(store: Store, { table, key, isThisOne }: Storable): void {
  const unshared = SHARING[table] ? `, ${SHARING[table].hide}` : "";
  store.run(
    `update or ignore ${table} set ${deletionMark(table)} = null ${unshared} where ${isThisOne}`,
    key,
  );
}

const isInSeries = (store: Store, mediaId: unknown): boolean =>
  store.get("select 1 from progressImages where mediaId = ? and archivedAt is null", String(mediaId)) !==
  undefined;

/** Answers whether the record came in as it was. */
function add(store: Store, { table, row }: Storable): boolean {
  try {
    // Fails when another clinic has a record with this key.
    store.insert(table, row);
    return true;
  } catch (error) {
    const other = isTaken(error) ? withoutPlace[table]?.(row) : undefined;
    if (other === undefined) throw error;
    if (other) store.insert(table, other);
    return false;
  }
}

const SQLITE_CONSTRAINT_UNIQUE = 2067;
const isTaken = (error: unknown) => Object(error).errcode === SQLITE_CONSTRAINT_UNIQUE;

/** What comes in where a newer record has taken the number or the place; null for nothing. */
const withoutPlace: Record<string, (row: Storable["row"]) => Storable["row"] | null> = {
  visits: (row) => ({ ...row, invoiceNo: null }),
  planSteps: (row) => ({ ...row, archivedAt: row.archivedAt ?? row.createdAt ?? null }),
  portalUsers: () => null,
};

/** Gives a bill that has no number here the archive's. Answers false if another bill has that one by now. */
function bringNumberBack(store: Store, { row: { invoiceNo } }: Storable, here: Row): boolean {
  if (here.invoiceNo !== null || !invoiceNo) return true;
  const number = "select 1 from visits where clinicId = ? and invoiceNo = ?";
  if (store.get(number, String(here.clinicId), invoiceNo)) return false;
  store.update("visits", String(here.id), { invoiceNo });
  return true;
}

/**
 * The visit of this arrival has only now come in: an older archive of the whole clinic has brought the booking back without it.
 * Otherwise the patient would be expected again, and get a second visit. Bookings that staff have moved or decided since stay.
 */
function bringArrivalBack(store: Store, { row }: Storable, here: Row): void {
  const movedAt = ({ rescheduledAt }: Row) => String(rescheduledAt ?? "");
  const isWaiting = ["requested", "booked"].includes(String(here.status));
  if (!isWaiting || movedAt(here) > movedAt(row)) return;
  store.update("reservations", String(here.id), row);
  store.run(
    "update patients set firstArrivedAt = ? where id = ? and firstArrivedAt is null",
    ...[row.arrivedAt ?? null, row.patientId ?? null],
  );
}

/** With all that was deleted together with it, and without what had been taken off the bill before. */
function bringVisitBack(store: Store, { id, archivedAt }: Row): void {
  store.update("visits", String(id), { archivedAt: null });
  for (const table of ["mxItems", "payments"]) {
    store.run(
      `update ${table} set archivedAt = null where visitId = ? and archivedAt >= ?`,
      ...[String(id), String(archivedAt)],
    );
  }
}
