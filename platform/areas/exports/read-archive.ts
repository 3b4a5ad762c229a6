// Reads an archive that comes back. Owners hold the key of theirs and could make one up, so nothing in it is believed.
// It is read unit by unit and never held in memory as a whole.
import { EXPORT_SCOPES, type ExportJob } from "../../../src/data/records/administration.ts";
import { MAX_MANIFEST_BYTES } from "../../../src/data/tables/archive-members.ts";
import { MAX_MEDIA_BYTES } from "../../../src/data/tables/media-formats.ts";
import { RECOVERY_OUTCOMES, type RecoveryOutcomeCode } from "../../../src/data/tables/recovery-key.ts";
import {
  anyObject,
  listOf,
  oneOf,
  optional,
  type Reader,
  readFields,
  text,
  wholeNumber,
} from "../../core/fields.ts";
import { MEBIBYTE } from "../../core/file-kinds.ts";
import { digest, type Files } from "../../core/files.ts";
import { Refusal } from "../../core/refusal.ts";
import { type ArchivedRecord, type ArchiveLabel, type MemberFiles, sealingKey, unseal } from "./archive.ts";
import { readFile } from "./sound-files.ts";

export type OpenArchive = {
  jobId: string;
  exportedAt: string;
  scope: ExportJob["scope"];
  /** How many records there are. */
  rows: number;
  lastInvoiceNo: number;
  key: Uint8Array;
  members: MemberFiles;
  /** The pieces of `data.ndjson`, in order. */
  parts: { partNo: number; bytes: number; sha256: string }[];
};

/** Why an archive can't be restored. */
export class ArchiveFault extends Refusal {
  readonly outcome: RecoveryOutcomeCode;
  constructor(outcome: RecoveryOutcomeCode) {
    super(422, "not_restored", { outcome });
    this.outcome = outcome;
  }
}

export const corrupt = () => new ArchiveFault(RECOVERY_OUTCOMES.CORRUPT);

export function openArchive(
  files: Files,
  members: MemberFiles,
  recoveryKey: Uint8Array,
  clinicId: string,
): OpenArchive {
  const manifest = readManifest(files, members);
  const { jobId, exportedAt } = manifest;
  const key = sealingKey(recoveryKey, jobId);
  const sealedLabel = unseal(Buffer.from(manifest.recovery.label, "base64"), key, jobId, "label");
  if (!sealedLabel) throw new ArchiveFault(RECOVERY_OUTCOMES.WRONG_KEY);
  const { scope, rows, lastInvoiceNo, ...label } = readLabel(sealedLabel);
  if (label.clinicId !== clinicId || manifest.clinicId !== clinicId) throw corrupt();
  const parts = manifest.data.parts.sort((one, other) => one.partNo - other.partNo);
  return { jobId, exportedAt, scope, rows, lastInvoiceNo, key, members, parts };
}

function readManifest(files: Files, members: MemberFiles) {
  const file = members.get("manifest.json");
  try {
    if (!file || (files.size(file) ?? 0) > MAX_MANIFEST_BYTES) throw new Error("no manifest");
    return readFields(JSON.parse(Buffer.from(files.read(file)).toString()), {
      contractVersion: oneOf("v4"),
      jobId: text(100),
      clinicId: text(100),
      exportedAt: text(100),
      data: (value) => readFields(anyObject(value), { parts: some(part) }),
      objects: some(anyObject),
      recovery: (value) => readFields(anyObject(value), { sealedBy: oneOf("recovery-key"), label: text() }),
    });
  } catch {
    throw new ArchiveFault(RECOVERY_OUTCOMES.MANIFEST_INVALID);
  }
}

const some = <Value>(reader: Reader<Value>) => listOf(reader, 0, Number.POSITIVE_INFINITY);

/** Our own parts are much smaller. */
const MAX_PART_BYTES = 64 * MEBIBYTE;

const part = (value: unknown) =>
  readFields(anyObject(value), {
    partNo: wholeNumber(1),
    bytes: wholeNumber(1, MAX_PART_BYTES),
    sha256: text(64),
  });

function readLabel(label: Buffer): Required<ArchiveLabel> {
  try {
    const shape = {
      clinicId: text(),
      scope: oneOf(...EXPORT_SCOPES),
      rows: wholeNumber(0),
      lastInvoiceNo: optional(wholeNumber(0), 0),
    };
    return readFields(JSON.parse(String(label)), shape);
  } catch {
    throw corrupt();
  }
}

/** Checks every piece, each time: between two readings, somebody may have sent other bytes. */
export function* recordsIn(
  files: Files,
  { jobId, key, members, parts }: OpenArchive,
): Generator<ArchivedRecord> {
  const file = members.get("data.ndjson");
  let start = 0;
  for (const { partNo, bytes, sha256 } of parts) {
    const sealed = file && files.read(file, start, start + bytes);
    start += bytes;
    const lines = sealed && digest(sealed) === sha256 && unseal(sealed, key, jobId, `data.ndjson ${partNo}`);
    if (!lines) throw corrupt();
    for (const line of lines.toString().split("\n")) {
      if (line) yield readRecord(line);
    }
  }
}

const ID = "[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}";
const WHOLE_ID = new RegExp(`^${ID}$`);
/** The group is an id. Escapes are found too: the f of \f or the digits of \u0007 would otherwise pass for the start of one. */
const ESCAPE_OR_ID = new RegExp(String.raw`\\(?:u.{4}|.)|(${ID})`, "g");

export const isId = (value: unknown): boolean => typeof value === "string" && WHOLE_ID.test(value);

/**
 * The record with what `idFor` answers in place of every id, also where a longer text has it. They are looked for in the record
 * as we write it ourselves: in the archive's own line, \u0037 may stand for 7.
 */
export function withIds(record: ArchivedRecord, idFor: (id: string) => string): ArchivedRecord {
  const text = JSON.stringify(record);
  const changed = text.replace(ESCAPE_OR_ID, (found, id?: string) => (id ? idFor(id) : found));
  return changed === text ? record : JSON.parse(changed);
}

function readRecord(line: string): ArchivedRecord {
  try {
    const record = JSON.parse(line);
    anyObject(record.row);
    return record;
  } catch {
    throw corrupt();
  }
}

/** The largest file that anybody can upload, sealed. */
const MAX_OBJECT_BYTES = MAX_MEDIA_BYTES + MEBIBYTE;

/**
 * The plain content of one of the clinic's files. Null when it is missing or damaged: one lost picture must not cost a clinic
 * all others and its records.
 */
export function readObject(
  files: Files,
  { jobId, key, members }: OpenArchive,
  sha256: string,
): Buffer | null {
  const name = `objects/${sha256}`;
  const file = members.get(name);
  const isReadable = file !== undefined && (files.size(file) ?? 0) <= MAX_OBJECT_BYTES;
  const sealed = isReadable ? readFile(files, file) : null;
  const content = sealed && unseal(sealed, key, jobId, name);
  return content && digest(content) === sha256 ? content : null;
}
