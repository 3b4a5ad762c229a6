// The staging area of a clinic: here the desktop app sends an archive from the owner's computer, piece by piece, before
// a restore reads it. Pieces may come again, and nothing in them is believed until the restore has checked it.
import { ARCHIVE_MEMBER_PATTERN } from "../../../src/data/tables/archive-members.ts";
import {
  filledText,
  oneOf,
  type Reader,
  readFields,
  text,
  WrongValue,
  wholeNumber,
} from "../../core/fields.ts";
import { MEBIBYTE } from "../../core/file-kinds.ts";
import type { Platform } from "../../core/platform.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Answer, Call } from "../../core/route.ts";
import type { Staff } from "../staff/staff-access.ts";
import type { MemberFiles } from "./archive.ts";

export const stageTables = `
  create table if not exists importStages (
    id text primary key, clinicId text not null references clinics (id),
    -- what the desktop app notes about its transfer
    state text,
    expiresAt text not null
  );
  create table if not exists importMembers (
    stageId text not null references importStages (id), name text not null, fileKey text not null,
    bytes integer not null, isFinished boolean not null default false,
    primary key (stageId, name)
  ) without rowid;
`;

/** The size of the pieces. */
export const CHUNK_BYTES = 8 * MEBIBYTE;
/** What the desktop app notes about its transfer names every file, like the manifest. */
export const MAX_STATE_BYTES = 64 * MEBIBYTE;
/** Counted from the last piece: a slow line may need days for a whole archive. */
const STAGE_LIVES_MS = 24 * 60 * 60_000;
/** Archives also have the files that were removed, in years perhaps many times the clinic's room. */
const ROOMS_OF_STAGE = 10;

type StageMember = { fileKey: string; bytes: number; isFinished: boolean };

const memberName: Reader<string> = (value) => {
  const name = text()(value);
  if (!ARCHIVE_MEMBER_PATTERN.test(name)) throw new WrongValue();
  return name;
};

export function useStage(call: Call<Staff>): Answer {
  const { op } = readFields(call.body, {
    op: oneOf(...(Object.keys(operations) as (keyof typeof operations)[])),
  });
  return operations[op](call);
}

const operations = {
  open: openStage,
  "state-read": (call: Call<Staff>) => ({ json: ownStage(call, call.body.stageId).state }),
  "state-write"(call: Call<Staff>) {
    const { json } = readFields(call.body, { json: text(Number.POSITIVE_INFINITY) });
    call.platform.files.refuseWhenFull(json.length);
    call.platform.store.update("importStages", ownStage(call, call.body.stageId).id, { state: json });
    return { ok: true };
  },
  finish: finishMember,
  // It may have been sent before, or the stage may have expired.
  abort({ platform, who, body }: Call<Staff>) {
    const { stageId } = readFields(body, { stageId: filledText() });
    removeStages(platform, "clinicId = ? and id = ?", who.clinicId, stageId);
    return { ok: true };
  },
};

/** A clinic has one stage, so the new one takes the place of the last. */
function openStage({ platform, who }: Call<Staff>) {
  if (!platform.settings.fileStorage) throw new Refusal(501, "no_file_storage");
  removeStages(platform, "clinicId = ?", who.clinicId);
  const stageId = crypto.randomUUID();
  platform.store.insert("importStages", {
    id: stageId,
    clinicId: who.clinicId,
    expiresAt: newExpiry(platform),
  });
  return { stageId, chunkBytes: CHUNK_BYTES };
}

const newExpiry = ({ clock }: Platform) => new Date(clock.now() + STAGE_LIVES_MS).toISOString();

function ownStage({ platform: { store, clock }, who }: Call<Staff>, id: unknown) {
  const stage = store.get<{ id: string; state: string | null }>(
    "select id, state from importStages where id = ? and clinicId = ? and expiresAt > ?",
    typeof id === "string" ? id : null,
    who.clinicId,
    clock.iso(),
  );
  if (!stage) throw notFound();
  return stage;
}

const findMember = ({ store }: Platform, stageId: string, name: string): StageMember | undefined =>
  store.get<StageMember>(
    "select fileKey, bytes, isFinished from importMembers where stageId = ? and name = ?",
    stageId,
    name,
  );

/** A piece may come before the one in front of it, which then got lost and is sent again. */
export function storePiece(call: Call<Staff>): { sha256: string } {
  const { platform, headers, file } = call;
  const stage = ownStage(call, headers.get("x-stage-id"));
  const { member, offset } = readFields(
    { member: headers.get("x-stage-member"), offset: Number(headers.get("x-stage-offset") || Number.NaN) },
    { member: memberName, offset: wholeNumber(0) },
  );
  const present = findMember(platform, stage.id, member);
  const end = Math.max(present?.bytes ?? 0, offset + file.bytes);
  if (present?.isFinished && end > present.bytes) throw new Refusal(409, "already_finished");
  refuseWhenFull(platform, stage.id, end - (present?.bytes ?? 0));
  const fileKey = present?.fileKey ?? crypto.randomUUID();
  keepMember(platform, stage.id, member, { fileKey, bytes: end, isFinished: present?.isFinished ?? false });
  platform.store.update("importStages", stage.id, { expiresAt: newExpiry(platform) });
  // A file that no record names would stay for ever if the server died in between. A piece without an answer comes again.
  platform.store.afterwards(() =>
    platform.files.writeAt(fileKey, offset, platform.files.readUnfinished(file.key)),
  );
  return { sha256: file.sha256 };
}

/** The sender never sends a piece again that was answered, so it must outlast a power cut. */
export async function flushPiece({ platform, headers }: Call<Staff>): Promise<void> {
  const [stageId, name] = [headers.get("x-stage-id"), headers.get("x-stage-member")];
  const member = findMember(platform, stageId ?? "", name ?? "");
  // The stage may have been thrown away meanwhile.
  if (member) await platform.files.flushWritten(member.fileKey);
}

function refuseWhenFull({ store, settings }: Platform, stageId: string, more: number): void {
  const sum = store.get<{ used: number }>(
    "select coalesce(sum(bytes), 0) as used from importMembers where stageId = ?",
    stageId,
  );
  const usedBytes = sum?.used ?? 0;
  const quotaBytes = ROOMS_OF_STAGE * settings.storageQuotaBytes;
  // The status says that there is no use in sending it again.
  if (usedBytes + more > quotaBytes) throw new Refusal(413, "storage_full", { usedBytes, quotaBytes });
}

/** An empty member has had no pieces. */
function finishMember(call: Call<Staff>) {
  const { platform, body } = call;
  const stage = ownStage(call, body.stageId);
  const { member, size } = readFields(body, { member: memberName, size: wholeNumber(0) });
  const present = findMember(platform, stage.id, member) ?? { fileKey: crypto.randomUUID(), bytes: 0 };
  if (present.bytes !== size) throw new Refusal(409, "incomplete");
  if (size === 0) platform.files.write(present.fileKey, new Uint8Array());
  keepMember(platform, stage.id, member, { ...present, isFinished: true });
  return { ok: true };
}

const keepMember = ({ store }: Platform, stageId: string, name: string, member: StageMember) =>
  store.run(
    `insert or replace into importMembers (stageId, name, fileKey, bytes, isFinished)
     values (:stageId, :name, :fileKey, :bytes, :isFinished)`,
    { stageId, name, ...member },
  );

/** The finished members of the caller's own stage. */
export function filesOfStage(call: Call<Staff>, stageId: unknown): MemberFiles {
  const members = call.platform.store.all<{ name: string; fileKey: string }>(
    "select name, fileKey from importMembers where stageId = ? and isFinished",
    ownStage(call, stageId).id,
  );
  return new Map(members.map(({ name, fileKey }) => [name, fileKey]));
}

/** The owner of an abandoned stage may never come back. */
export const removeOldStages = (platform: Platform) =>
  removeStages(platform, "expiresAt <= ?", platform.clock.iso());

/** The files go first, as in `removeMembers`. */
function removeStages({ store, files }: Platform, condition: string, ...values: string[]): void {
  const ofStages = `stageId in (select id from importStages where ${condition})`;
  const members = store.all<{ fileKey: string }>(
    `select fileKey from importMembers where ${ofStages}`,
    ...values,
  );
  for (const { fileKey } of members) files.remove(fileKey);
  store.run(`delete from importMembers where ${ofStages}`, ...values);
  store.run(`delete from importStages where ${condition}`, ...values);
}
