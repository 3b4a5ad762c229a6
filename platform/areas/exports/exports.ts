// Exports of the clinic's data: a first request orders one, a second writes its files, and then it can be downloaded.
import { randomBytes } from "node:crypto";
import { isDeepStrictEqual } from "node:util";
import { EXPORT_FORMATS, EXPORT_SCOPES, type ExportJob } from "../../../src/data/records/administration.ts";
import { recoveryKeyText } from "../../../src/data/tables/recovery-key.ts";
import { dataSecurity as arabic } from "../../../src/staff/workspace/dictionary/ar/data-security.ts";
import { dataSecurity as english } from "../../../src/staff/workspace/dictionary/en/data-security.ts";
import { askedSpan, clinicToday, dayAndTime } from "../../core/clinic-time.ts";
import { day, filledText, oneOf, orNull, readFields } from "../../core/fields.ts";
import { DISK_FULL } from "../../core/files.ts";
import { isRunning, onceInTurn, onOwnThread } from "../../core/own-thread.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { sendFile } from "../../core/uploads.ts";
import { nameInFile } from "../patients/name-in-file.ts";
import { patientRecords } from "../patients/patients.ts";
import { journal } from "../staff/activity.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { type MemberFiles, sealingKey } from "./archive.ts";
import { BACKUP } from "./backup.ts";
import { findMember, membersOf, memberTable, recordMembers, removeMembers } from "./members.ts";
import { type Packed, pack } from "./pack.ts";
import type { Scope } from "./records.ts";

const MINUTE = 60 * 1000;
/** How long a download link lasts, and a job that nobody finishes. */
const LINK_LIVES_MS = 15 * MINUTE;
/** Counted from when somebody last read from it: an archive is large, and a slow line may need days. */
const ARCHIVE_LIVES_MS = 24 * 60 * MINUTE;

type StoredJob = Omit<ExportJob, "from" | "to" | "downloadUrl"> & {
  fromDay: string | null;
  toDay: string | null;
};

const jobs = new Records<StoredJob>("exportJobs", {
  id: true,
  scope: true,
  format: true,
  contractVersion: true,
  patientId: true,
  fromDay: true,
  toDay: true,
  status: true,
  expiresAt: true,
  error: true,
  createdAt: true,
});

export const exports: Area = {
  name: "exports",
  tables: `
    create table if not exists exportJobs (
      id text primary key, clinicId text not null references clinics (id), scope text not null, format text not null,
      contractVersion text not null, patientId text, fromDay text, toDay text, status text not null,
      -- derived from the recovery key, and kept only until the archive is ready
      sealingKey blob,
      expiresAt text, error text, createdAt text not null, archivedAt text
    );
    create index if not exists exportsOfClinic on exportJobs (clinicId, createdAt);
    ${memberTable}
  `,
  recordedFiles: "select fileKey as key from exportMembers",
  tidyUp: removeExpired,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    const rules = { may: owner };
    staff.get("/api/staff/exports", listJobs, rules);
    staff.create("/api/staff/exports", { kind: "export", may: owner, make: requestExport, read: newJob });
    staff.post("/api/staff/exports/:id/resolve", finishJob, { may: owner, prepare: packFiles });

    const download = "/api/staff/exports/:id/download";
    staff.get(download, (call) => sendMember(call, BACKUP, zipName(call)), rules);
    staff.get(`${download}/:member`, (call) => sendMember(call, call.path.member), rules);
    staff.get(
      `${download}/objects/:digest`,
      (call) => sendMember(call, `objects/${call.path.digest}`),
      rules,
    );
  },
};

type JobCall = Call<Staff, `${string}/:id`>;

const listJobs = ({ platform, who }: Call<Staff>): ExportJob[] =>
  jobs
    .list(platform, "where clinicId = ? order by createdAt desc, rowid desc", who.clinicId)
    .map((job) => asJob(platform, job));

function asJob(platform: Platform, { fromDay, toDay, ...job }: StoredJob): ExportJob {
  const status = statusNow(platform, job);
  const downloadUrl =
    status === "ready" && job.format === "zip" ? `/api/staff/exports/${job.id}/download` : null;
  return { ...job, from: fromDay, to: toDay, status, downloadUrl };
}

/**
 * An unfinished job expires as well. It would otherwise look busy and keep people from starting another. While it is being
 * packed it doesn't: for a large clinic that takes longer.
 */
function statusNow(
  { clock }: Platform,
  { id, status, expiresAt }: Pick<StoredJob, "id" | "status" | "expiresAt">,
): ExportJob["status"] {
  const isOver = status !== "error" && expiresAt !== null && expiresAt <= clock.iso();
  return isOver && !isRunning(id) ? "expired" : status;
}

const inFuture = ({ clock }: Platform, ms: number) => new Date(clock.now() + ms).toISOString();

function requestExport(call: Call<Staff>): string {
  const { platform, who } = call;
  const { scope, format } = readFields(call.body, {
    scope: oneOf(...EXPORT_SCOPES),
    format: oneOf(...EXPORT_FORMATS),
  });
  const choice = readChoice(call, scope);
  removeExpired(platform);
  const id = jobs.add(call, {
    ...choice,
    scope,
    format,
    contractVersion: format === "v4" ? "v4" : "1",
    status: "queued",
    expiresAt: inFuture(platform, LINK_LIVES_MS),
    createdAt: platform.clock.iso(),
  });
  journal(platform, who.clinicId, who, { action: "export.create", entityType: "export_job", entityId: id });
  return id;
}

/** Reads only the fields of this scope: the form always sends all of them. */
function readChoice(call: Call<Staff>, scope: ExportJob["scope"]): Partial<StoredJob> {
  if (scope === "patient") {
    const { patientId } = readFields(call.body, { patientId: filledText() });
    return { patientId: patientRecords.own(call, patientId).id };
  }
  if (scope === "range") {
    const given = { from: call.body.from || null, to: call.body.to || null };
    const { from, to } = readFields(given, { from: orNull(day), to: orNull(day) });
    if (!from && !to) throw badRequest("from");
    if (from && to && from > to) throw badRequest("to");
    return { fromDay: from, toDay: to };
  }
  return {};
}

/**
 * Only this answer ever contains an archive's recovery key. If the request is repeated because the answer was lost, the
 * new answer has another key. Then the archive is packed again, even if somebody had it finished meanwhile.
 */
function newJob(call: Call<Staff>, id: string): ExportJob & { recoveryKey?: string } {
  const { platform } = call;
  if (jobs.made(call, id).format !== "v4") return asJob(platform, jobs.made(call, id));
  // Whoever gave up waiting may have asked again and kept that answer's key, which must go on opening the archive.
  if (call.signal.aborted) throw new Refusal(408, "caller_gone");
  const recoveryKey = randomBytes(32);
  removeMembers(platform, id);
  platform.store.update("exportJobs", id, {
    status: "queued",
    error: null,
    expiresAt: inFuture(platform, LINK_LIVES_MS),
    sealingKey: sealingKey(recoveryKey, id),
  });
  return { ...asJob(platform, jobs.made(call, id)), recoveryKey: recoveryKeyText(recoveryKey) };
}

const isUnfinished = ({ status }: StoredJob) => ["queued", "error"].includes(status);

const NOT_WRITTEN = "تعذّرت كتابة النسخة على الخادم · The server could not write the backup";
const FULL = "لا تتّسع مساحة الخادم للنسخة · There isn’t enough room on the server for the backup";

const PACK_THREAD = new URL("./pack-thread.ts", import.meta.url);

/** Answers undefined when there is nothing to do, and the reason when the files can't be written. */
async function packFiles(call: JobCall): Promise<Packed | string | undefined> {
  const { platform, who } = call;
  const job = jobs.own(call, call.path.id);
  if (!isUnfinished(job) || statusNow(platform, job) === "expired") return undefined;
  try {
    const scope = scopeOf(platform, who.clinicId, job);
    const order = { job, scope, sealingKey: sealingKeyOf(platform, job) };
    const packed = await onceInTurn(job.id, () => onOwnThread(platform, pack, PACK_THREAD, order));
    const isOutdated = isUnfinished(jobs.own(call, job.id)) && !hasPresentKey(platform, job, packed);
    return isOutdated ? packFiles(call) : packed;
  } catch (error) {
    if (error instanceof Refusal && error.code === DISK_FULL) return FULL;
    console.error(error);
    return NOT_WRITTEN;
  }
}

/** False when the job was asked for again during the packing. Nobody has the key of these files, so they are deleted. */
function hasPresentKey(platform: Platform, job: StoredJob, { members, sealingKey }: Packed): boolean {
  if (isDeepStrictEqual(sealingKeyOf(platform, job), sealingKey)) return true;
  for (const { fileKey } of members) platform.files.removeUnfinished(fileKey);
  return false;
}

function finishJob(call: JobCall, packed: Packed | string | undefined): ExportJob {
  const { platform } = call;
  const job = jobs.own(call, call.path.id);
  if (typeof packed === "string") {
    if (isUnfinished(job)) platform.store.update("exportJobs", job.id, { status: "error", error: packed });
  } else if (packed && isUnfinished(job) && hasPresentKey(platform, job, packed)) {
    recordMembers(platform, job.id, packed.members);
    const lives = job.format === "v4" ? ARCHIVE_LIVES_MS : LINK_LIVES_MS;
    const expiresAt = inFuture(platform, lives);
    platform.store.update("exportJobs", job.id, {
      status: "ready",
      error: packed.lostFiles > 0 ? tellLost(packed.lostFiles) : null,
      expiresAt,
      sealingKey: null,
    });
  }
  return asJob(platform, jobs.made(call, job.id));
}

/** In both languages, like the reason of a failed export. */
const tellLost = (files: number) => `${arabic.dsLostFiles(files)} · ${english.dsLostFiles(files)}`;

/** Null for a backup, which isn't sealed, and for an archive that is ready. */
const sealingKeyOf = ({ store }: Platform, { id }: StoredJob): Uint8Array | null =>
  store.get<{ sealingKey: Uint8Array | null }>("select sealingKey from exportJobs where id = ?", id)
    ?.sealingKey ?? null;

function scopeOf(platform: Platform, clinicId: string, job: StoredJob): Scope {
  if (job.scope === "full") return { clinicId };
  if (job.scope === "patient") return { clinicId, patientId: job.patientId ?? "" };
  // An export that reaches the day of its request has no end. Otherwise it would lack the coming appointments.
  const isOpen = (job.toDay ?? "") >= dayAndTime(platform, clinicId, job.createdAt).dateKey;
  const days = new URLSearchParams({ from: job.fromDay ?? "", to: isOpen ? "" : (job.toDay ?? "") });
  const [first, end] = askedSpan(platform, clinicId, days);
  return { clinicId, first, end };
}

/** A patient's backup has their name, so that nobody takes it for the whole clinic's. */
function zipName(call: JobCall): string {
  const { patientId } = jobs.own(call, call.path.id);
  const patient = patientId && patientRecords.made(call, patientId);
  const day = clinicToday(call.platform, call.who.clinicId);
  return patient ? `Patient backup ${nameInFile(patient)} ${day}.zip` : `clinic-backup-${day}.zip`;
}

function sendMember(call: JobCall, name: string, fileName?: string): Response {
  const { platform } = call;
  const job = jobs.own(call, call.path.id);
  const member = statusNow(platform, job) === "ready" && findMember(platform, job.id, name);
  if (!member) throw notFound();
  if (job.format === "v4") keepArchive(platform, job);
  const contentType = fileName ? "application/zip" : "application/octet-stream";
  const answer = sendFile(call, { ...member, contentType }, fileName);
  answer.headers.set("cache-control", "no-store");
  return answer;
}

/** Archives are fetched in thousands of pieces, so this writes at most once a minute. */
function keepArchive(platform: Platform, { id, expiresAt }: StoredJob): void {
  if ((expiresAt ?? "") > inFuture(platform, ARCHIVE_LIVES_MS - MINUTE)) return;
  platform.store.update("exportJobs", id, { expiresAt: inFuture(platform, ARCHIVE_LIVES_MS) });
}

/** The files of the clinic's own archive, for a restore. */
export function filesOfJob(call: Call<Staff>, id: unknown): MemberFiles {
  const job = jobs.own(call, id);
  if (job.format !== "v4" || statusNow(call.platform, job) !== "ready") throw notFound();
  return membersOf(call.platform, job.id);
}

/** Deletes the files of expired exports: every hour, and before the next export, which may need the room. */
function removeExpired(platform: Platform): void {
  for (const job of jobs.list(platform, "where status in ('queued', 'ready')")) {
    if (statusNow(platform, job) !== "expired") continue;
    removeMembers(platform, job.id);
    platform.store.update("exportJobs", job.id, { status: "expired", sealingKey: null });
  }
}
