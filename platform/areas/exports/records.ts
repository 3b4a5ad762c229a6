// What an export contains. `exportedTables` names every table with a clinic's own records, so a new table needs a row
// here. Sign-ins, sessions and the server's own data are never exported.
import type { Platform } from "../../core/platform.ts";
import type { Store } from "../../core/store.ts";
import { storedDigest, type Upload } from "../../core/uploads.ts";
import { VISIT_DATE } from "../chart/visits.ts";
import { FILM_SECTIONS } from "../media/media-records.ts";
import { readSound } from "./sound-files.ts";

export type ExportedTable = {
  name: string;
  /**
   * The times of a row: when it happened, and when somebody entered it if that may be another day. Without one, it is in the
   * export of a range of days only together with another record.
   */
  at?: string | string[];
  /** The column that names another record. The row is exported whenever that record is. */
  with?: string;
  /** The column that names a record of any table. An export of a part of the clinic has the row whenever it has that record. */
  ofAny?: string;
  /** The clinic's column and the patient's, as SQL, where they are not called `clinicId` and `patientId`. */
  clinic?: string;
  patient?: string;
  /** A further condition that holds for every export. */
  only?: string;
  /** Columns that are not exported. */
  without?: string[];
};

const uploads: ExportedTable = {
  name: "uploads",
  only: "arrivedAt is not null and not awaitsRecord",
  // A file that comes back is cleaned anew: archives may hold it as it was before.
  without: ["awaitsRecord", "sha256", "fileSha256", "isClean"],
};

/** A film that comes back unfinished is begun anew. */
const media: ExportedTable = { name: "media", at: "createdAt", without: ["timesBegun"] };

/** Somebody may call the clinic to tell of an allergy, and nothing else happens to their file that day. */
const HISTORY_CHANGED = "(select changedAt from baselines where patientId = patients.id)";

/** An arrival may have waited on a device for days. */
const ARRIVAL_ENTERED = "(select visits.createdAt from visits where visits.id = arrivalVisitId)";

export const exportedTables: ExportedTable[] = [
  { name: "clinics", clinic: "id" },
  { name: "clinicValues" },
  // Devices may repeat their queued writes after a restore, too.
  { name: "clientRefs", ofAny: "recordId" },
  { name: "seats", without: ["userId", "lastEmail"] },
  uploads,
  { name: "staffPhotos", with: "seatId" },
  { name: "activity", at: "at" },
  { name: "alerts" },
  { name: "alertMarks", with: "alertId" },
  { name: "siteBrands" },
  { name: "siteServices" },
  { name: "siteTeam" },
  { name: "sitePosts" },
  { name: "siteComments" },
  { name: "siteResults" },
  { name: "siteImages" },
  { name: "siteRevisions" },
  { name: "clinicRooms", at: "createdAt" },
  { name: "inventoryItems", at: "createdAt" },
  { name: "billableItems" },
  { name: "patientFilters" },
  { name: "patients", patient: "id", at: ["createdAt", HISTORY_CHANGED] },
  { name: "baselines", with: "patientId" },
  { name: "portalUsers", at: "createdAt" },
  { name: "usernameRequests", at: "createdAt" },
  { name: "patientAlerts", at: "createdAt" },
  { name: "sectionLabels", at: "createdAt" },
  { name: "visits", at: [VISIT_DATE, "visits.createdAt"] },
  { name: "mxItems", with: "visitId", at: "createdAt" },
  { name: "payments", at: ["paidAtISO", "createdAtISO"] },
  { name: "planSteps", at: "createdAt" },
  { name: "teeth", at: "recordedAt" },
  { name: "notes", at: "createdAt" },
  { name: "hiddenNotes", with: "noteId" },
  { name: "advice", at: "createdAt" },
  { name: "regimens", at: "createdAt" },
  {
    name: "reservations",
    at: ["slotStart", "createdAt", "arrivedAt", ARRIVAL_ENTERED],
    // Without a file, it is in the portal of whoever booked it there.
    patient: "coalesce(patientId, bookedInPortalOf)",
    without: ["unseenFrom"],
  },
  { name: "phoneMessages", with: "reservationId" },
  { name: "highlights", at: "scheduledFor" },
  { name: "comms", at: "createdAt" },
  { name: "patientQueries", at: "createdAt" },
  { name: "inventoryUsage", at: "createdAt" },
  { name: "scheduleEntries", at: "startsAt" },
  media,
  { name: "mediaMarks", with: "mediaId", at: "createdAt" },
  { name: "albums", at: "createdAt" },
  { name: "progressImages", with: "mediaId" },
];

/** Everything, one patient's records, or those from the instant `first` up to, but without, `end`. */
export type Scope =
  | { clinicId: string }
  | { clinicId: string; patientId: string }
  | { clinicId: string; first: string; end: string };

export type Row = Record<string, unknown>;

/**
 * The rows in the scope, table by table, archived ones too. They can be put back in this order, because no row names
 * one that comes later. `json` columns are read as their values.
 */
export function* recordsOf(
  { store }: Pick<Platform, "store">,
  scope: Scope,
): Generator<[table: string, rows: Iterable<Row>]> {
  for (const table of exportedTables) {
    const rows = rowsOf<Row>(store, table, scope);
    if (rows) yield [table.name, rows];
  }
}

export type ClinicFile = Pick<Upload, "key" | "contentType" | "bytes"> & {
  /** Null for a lost or damaged file. */
  found: { content: Uint8Array; sha256: string } | null;
  /** An earlier version stored it and noted no digest. */
  isUnknown: boolean;
};

/** The clinic's files in the scope, one at a time. */
export function* filesOf(
  { store, files }: Pick<Platform, "store" | "files">,
  scope: Scope,
): Generator<ClinicFile> {
  for (const upload of rowsOf<Upload>(store, uploads, scope, ", sha256, fileSha256, isClean") ?? []) {
    yield { ...upload, isUnknown: storedDigest(upload) === null, found: readSound({ files }, upload) };
  }
}

/** Joins the texts into pieces of about this size, without cutting any of them. */
export function* inPieces(texts: Iterable<string>, size: number): Generator<Buffer> {
  let waiting: string[] = [];
  let length = 0;
  for (const text of texts) {
    waiting.push(text);
    length += text.length;
    if (length < size) continue;
    yield Buffer.from(waiting.join(""));
    waiting = [];
    length = 0;
  }
  if (length > 0) yield Buffer.from(waiting.join(""));
}

function rowsOf<Item>(
  store: Store,
  table: ExportedTable,
  scope: Scope,
  more = "",
): Iterable<Item> | undefined {
  const condition = conditionFor(store, table, scope);
  if (!condition) return undefined;
  const columns = columnsOf(store, table.name).filter((column) => !table.without?.includes(column));
  const names = columns.map((column) => `"${column}"`).join(", ");
  const order = hasRowIds(store, table.name) ? "order by rowid" : "";
  return store.each<Item>(`select ${names}${more} from ${table.name} where ${condition} ${order}`, scope);
}

/**
 * The rows of the table that are in the scope, as an SQL condition; undefined when there can't be any. An export of a
 * part of the clinic also has the records that its rows name, such as the visit of a payment.
 */
export function conditionFor(store: Store, table: ExportedTable, scope: Scope): string | undefined {
  const reasons = table.with
    ? [goesWith(store, table, scope), isThen(table, scope)]
    : [belongsTo(store, table, scope)];
  for (const other of isPart(scope) ? exportedTables : []) {
    for (const { column, target, key } of referencesOf(store, other)) {
      if (target !== table.name || column === "clinicId") continue;
      // What goes with a record brings it along only for a reason of its own.
      const reason = column === other.with ? isThen(other, scope) : conditionFor(store, other, scope);
      reasons.push(isIn(key, column, other, reason));
    }
  }
  if (isPart(scope) && table === uploads) {
    const ofFilm = isIn("mediaId", "id", media, conditionFor(store, media, scope));
    reasons.push(isIn("key", "uploadKey", { name: FILM_SECTIONS }, ofFilm));
  }
  const condition = reasons.filter(Boolean).join(" or ");
  return condition && table.only ? `(${condition}) and ${table.only}` : condition;
}

const isPart = (scope: Scope): boolean => "patientId" in scope || "first" in scope;

function goesWith(store: Store, table: ExportedTable, scope: Scope): string | undefined {
  const reference = referencesOf(store, table).find(({ column }) => column === table.with);
  const owner = exportedTables.find(({ name }) => name === reference?.target);
  if (!reference || !owner) throw new Error(`${table.name}.${table.with} names no exported record`);
  return isIn(reference.column, reference.key, owner, conditionFor(store, owner, scope));
}

const isIn = (value: string, column: string, { name }: ExportedTable, condition: string | undefined) =>
  condition && `${value} in (select ${column} from ${name} where ${condition})`;

function belongsTo(store: Store, table: ExportedTable, scope: Scope): string | undefined {
  const { name, clinic = "clinicId", ofAny } = table;
  const ofClinic = `${clinic} = :clinicId`;
  if (ofAny && isPart(scope)) {
    const reasons = exportedTables
      .filter((other) => columnsOf(store, other.name).includes("id"))
      .map((other) => isIn(ofAny, "id", other, conditionFor(store, other, scope)));
    return `${ofClinic} and (${reasons.filter(Boolean).join(" or ")})`;
  }
  if ("patientId" in scope) {
    const patient = table.patient ?? columnsOf(store, name).find((column) => column === "patientId");
    return patient && `${ofClinic} and ${patient} = :patientId`;
  }
  return "first" in scope ? isThen(table, scope) : ofClinic;
}

/** The rows that belong to these days by a time of their own. */
function isThen({ clinic = "clinicId", at = [] }: ExportedTable, scope: Scope): string | undefined {
  const times = "first" in scope ? [at].flat() : [];
  if (times.length === 0) return undefined;
  const reasons = times.map((time) => `${time} >= :first and ${time} < :end`);
  return `${clinic} = :clinicId and (${reasons.join(" or ")})`;
}

const columnsOf = (store: Store, table: string): string[] =>
  store.all<{ name: string }>("select name from pragma_table_info(?)", table).map(({ name }) => name);

const hasRowIds = (store: Store, table: string): boolean =>
  store.get("select 1 from pragma_table_list where name = ? and not wr", table) !== undefined;

/** The table's columns that name records of other tables, with the table and its key. */
export const referencesOf = (store: Store, { name }: ExportedTable) =>
  store.all<{ column: string; target: string; key: string }>(
    `select "from" as "column", "table" as target, "to" as key from pragma_foreign_key_list(?)`,
    name,
  );
