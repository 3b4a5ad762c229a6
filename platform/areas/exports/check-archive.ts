// The second step of a restore checks the whole archive before anything of it is put back: every digest, every seal, and
// that its records and files are this clinic's own. That takes long, so it is done on another thread wherever possible.
//
// The id of another clinic's record may stand in any archive: a stranger can write it into a booking. Such an archive comes back
// with a new id in that place, which leads to nothing of the other clinic.
import { dayKeyInTz } from "../../../src/data/tables/clinic-days.ts";
import { RECOVERY_OUTCOMES, type RecoveryOutcomeCode } from "../../../src/data/tables/recovery-key.ts";
import { DOCUMENT_TYPES } from "../../core/documents/send-document.ts";
import { findFileType } from "../../core/file-kinds.ts";
import { digest } from "../../core/files.ts";
import type { Source } from "../../core/own-thread.ts";
import type { Store } from "../../core/store.ts";
import { findUpload, storedDigest, type Upload } from "../../core/uploads.ts";
import type { ArchivedRecord, MemberFiles } from "./archive.ts";
import {
  ArchiveFault,
  corrupt,
  isId,
  type OpenArchive,
  openArchive,
  readObject,
  recordsIn,
  withIds,
} from "./read-archive.ts";
import { exportedTables, referencesOf } from "./records.ts";
import { isSoundHere, readFile } from "./sound-files.ts";

type ArchiveToCheck = { members: MemberFiles; recoveryKey: Uint8Array; clinicId: string };

export type CheckedArchive = OpenArchive & {
  /** The clinic's files that are lost or damaged here. They wait under another key until the records are back. */
  returning: { key: string; waitingKey: string; bytes: number; sha256: string }[];
  /** The keys of the clinic's files that are sound neither in the archive nor here. */
  lost: string[];
  /** What takes the place of ids that another clinic's records or files have here. */
  newIds: Map<string, string>;
};

/** Answers why the archive can't be restored, if it can't. Then it leaves no files behind. */
export function checkArchive(
  source: Source,
  { members, recoveryKey, clinicId }: ArchiveToCheck,
): CheckedArchive | { outcome: RecoveryOutcomeCode } {
  const { files } = source;
  const returning: CheckedArchive["returning"] = [];
  try {
    const archive = openArchive(files, members, recoveryKey, clinicId);
    const { wanted, lost, newIds } = checkRecords(source, archive, clinicId);
    for (const [sha256, sameFiles] of wanted) {
      const content = readObject(files, archive, sha256);
      for (const { key, bytes } of sameFiles) {
        if (!content) {
          if (!isSoundHere(source, key)) lost.push(key);
          continue;
        }
        if (content.length > bytes) throw corrupt();
        const present = files.size(key) === bytes && readFile(files, key);
        // It was damaged already when the archive was made. The one that is here is better.
        if (present && sha256 !== ownDigest(source, key) && lacksPartOf(present, content)) continue;
        const waitingKey = crypto.randomUUID();
        returning.push({ key, waitingKey, bytes: content.length, sha256 });
        files.writeUnfinished(waitingKey, content);
      }
    }
    files.flushUnfinished(returning.map(({ waitingKey }) => waitingKey));
    return { ...archive, returning, lost, newIds };
  } catch (error) {
    for (const { waitingKey } of returning) files.removeUnfinished(waitingKey);
    if (error instanceof ArchiveFault) return { outcome: error.outcome };
    throw error;
  }
}

/** Cut short, or like the other file but for places where nothing is left: disks that fail leave zeros. */
const lacksPartOf = (whole: Uint8Array, content: Uint8Array): boolean =>
  content.length < whole.length || content.every((byte, at) => byte === 0 || byte === whole[at]);

type StoredFile = Pick<Upload, "key" | "bytes">;

/** `wanted` are the files that are lost or damaged here, by the digest of their content. */
function checkRecords(
  source: Source,
  archive: OpenArchive,
  clinicId: string,
): Pick<CheckedArchive, "lost" | "newIds"> & { wanted: Map<string, StoredFile[]> } {
  const { store, files } = source;
  const isOfOther = otherClinicsFinder(store, clinicId);
  const newIds: CheckedArchive["newIds"] = new Map();
  const idFor = (id: string): string => {
    if (!newIds.has(id) && isOfOther(id)) newIds.set(id, newIdFor(id, clinicId, isOfOther));
    return newIds.get(id) ?? id;
  };
  const namesFilesById = fileNamesChecker(store);
  const wanted = new Map<string, StoredFile[]>();
  const lost: string[] = [];
  let rows = 0;
  for (const archived of recordsIn(files, archive)) {
    rows++;
    const record = withIds(archived, idFor);
    if (!isOfClinic(record, clinicId) || !namesFilesById(record) || !hasKnownZone(record)) throw corrupt();
    if (record.table !== "uploads") continue;
    const file = fileIn(record);
    const { sha256 } = record;
    // It was lost already when the archive was made.
    if (!sha256) {
      if (!isSoundHere(source, file.key)) lost.push(file.key);
    } else if (!stays(source, file, sha256)) wanted.set(sha256, [...(wanted.get(sha256) ?? []), file]);
  }
  if (rows !== archive.rows) throw corrupt();
  if (rows === 0) throw new ArchiveFault(RECOVERY_OUTCOMES.EMPTY);
  return { wanted, lost, newIds };
}

/**
 * The file is here as the archive has it, or as it was stored here: archives of earlier versions may hold damaged ones. Where
 * nobody noted a digest when the file came, it may have been damaged before anybody did.
 */
function stays(source: Source, { key, bytes }: StoredFile, sha256: string): boolean {
  const size = source.files.size(key);
  // The size comes from the archive where there is no record of the file.
  if (size === null || (!findUpload(source, key) && size !== bytes)) return false;
  const content = readFile(source.files, key);
  return content !== null && [sha256, ownDigest(source, key)].includes(digest(content));
}

/** As the file was stored here; null where nobody noted that when it came. */
function ownDigest(source: Source, key: string): string | null {
  const upload = findUpload(source, key);
  return upload?.sha256 ? storedDigest(upload) : null;
}

/** Records without the column belong to another one, and that one to the clinic. */
function isOfClinic({ table, row }: ArchivedRecord, clinicId: string): boolean {
  const column = exportedTables.find(({ name }) => name === table)?.clinic ?? "clinicId";
  return row[column] === undefined || row[column] === clinicId;
}

/** In any other one nobody could tell the clinic's days and times. */
function hasKnownZone({ table, row }: ArchivedRecord): boolean {
  if (table !== "clinics" || !row.timezone) return true;
  try {
    dayKeyInTz(0, String(row.timezone));
    return true;
  } catch {
    return false;
  }
}

/**
 * Answers a function that says whether the record's columns for files hold ids. Settings name files too, but may hold any text:
 * whoever reads such a file looks it up among the clinic's own.
 */
function fileNamesChecker(store: Store): (record: ArchivedRecord) => boolean {
  const columns = new Map(
    exportedTables.map((table) => [
      table.name,
      referencesOf(store, table).filter(({ target }) => target === "uploads"),
    ]),
  );
  return ({ table, row }) =>
    (columns.get(table) ?? []).every(({ column }) => row[column] == null || isId(row[column]));
}

/** The key becomes a file's name, and browsers are told the type. */
function fileIn({ row }: ArchivedRecord): StoredFile {
  const { key, contentType, bytes } = row as Upload;
  const isKnownType =
    findFileType(String(contentType))?.type === contentType || contentType === DOCUMENT_TYPES.docx;
  // The clinic's room is counted with the size.
  if (!isKnownType || !isId(key) || !(bytes >= 0)) throw corrupt();
  return { key, bytes };
}

/** So many ids are not looked up again. */
const REMEMBERED = 100_000;

/**
 * Answers a function that says whether another clinic's record or file has this id. Many of the columns that name records are no
 * references for the database.
 */
function otherClinicsFinder(store: Store, clinicId: string): (id: string) => boolean {
  const places = store.all<{ name: string; id: string }>(
    `select tables.name, columns.name as id from pragma_table_list tables, pragma_table_info(tables.name) columns
     where columns.pk = 1 and columns.name in ('id', 'key')
       and exists (select 1 from pragma_table_info(tables.name) where name = 'clinicId')`,
  );
  const conditions = places.map(
    ({ name, id }) => `exists (select 1 from ${name} where ${id} = :id and clinicId <> :clinicId)`,
  );
  const question = `select 1 where (:id in (select id from clinics) and :id <> :clinicId) or ${conditions.join(" or ")}`;
  const own = new Set<string>([clinicId]);
  return (id) => {
    if (own.has(id)) return false;
    if (store.get(question, { id, clinicId })) return true;
    if (own.size >= REMEMBERED) own.clear();
    own.add(id);
    return false;
  };
}

/** Always the same, so that an archive that comes back twice doubles no record. Another clinic may have the new id here, too. */
function newIdFor(id: string, clinicId: string, isOfOther: (id: string) => boolean): string {
  const sha256 = digest(Buffer.from(`${clinicId} ${id}`));
  const newId = sha256.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12}).*/, "$1-$2-$3-$4-$5");
  return isOfOther(newId) ? newIdFor(newId, clinicId, isOfOther) : newId;
}
