// Brings a clinic's data back from a sealed archive, in three steps:
//
// 1. The archive is found: an export that is still here, or one that the desktop app has sent from the owner's computer
//    (`stages.ts`).
// 2. All of it is checked, before the transaction: `check-archive.ts`.
// 3. Its records are put back, all or none, in the transaction: `put-back.ts`.
import { decodeRecoveryKey, RECOVERY_OUTCOMES } from "../../../src/data/tables/recovery-key.ts";
import { readFields, text } from "../../core/fields.ts";
import { onceInTurn, onOwnThread } from "../../core/own-thread.ts";
import type { Area } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { findUpload } from "../../core/uploads.ts";
import { journal } from "../staff/activity.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";
import type { MemberFiles } from "./archive.ts";
import { type CheckedArchive, checkArchive } from "./check-archive.ts";
import { filesOfJob } from "./exports.ts";
import { tellLost } from "./lost-files.ts";
import { putBack } from "./put-back.ts";
import { ArchiveFault } from "./read-archive.ts";
import {
  CHUNK_BYTES,
  filesOfStage,
  flushPiece,
  MAX_STATE_BYTES,
  removeOldStages,
  stageTables,
  storePiece,
  useStage,
} from "./stages.ts";
import { noteTakenBack } from "./taken-back.ts";

const STAGE = "/api/staff/import/v4-stage";

export const restore: Area = {
  name: "restore",
  tables: stageTables,
  tidyUp: removeOldStages,
  routes(app, platform) {
    noteTakenBack(platform.store);
    const staff = staffRoutes(app, platform);
    // The desktop app would go on sending after a 507.
    staff.post(STAGE, useStage, { may: owner, maxBytes: MAX_STATE_BYTES, statusWhenFull: 413 });
    staff.put(STAGE, storePiece, {
      may: owner,
      fileBytes: () => CHUNK_BYTES,
      copiesFile: true,
      complete: flushPiece,
      statusWhenFull: 413,
    });
    staff.create("/api/staff/import/v4", {
      kind: "restore",
      may: owner,
      prepare: findAndCheck,
      make: restoreClinic,
      read: (_, remembered) => ({ outcome: RECOVERY_OUTCOMES.OK, ...resultIn(remembered) }),
    });

    const notSupported = () => {
      throw new Refusal(501, "not_supported");
    };
    staff.post("/api/staff/import/dry-run", notSupported, { may: owner });
    staff.post("/api/staff/import/commit", notSupported, { may: owner });
  },
};

/** Shared by all who ask for the same restore while its archive is checked. The first one does it. */
type Restore = {
  archive: CheckedArchive;
  /** What is told of the archive, as it is remembered for whoever asks again. Null until the records are back. */
  result: string | null;
};

async function findAndCheck(call: Call<Staff>): Promise<Restore> {
  const { who, body } = call;
  const recoveryKey = readRecoveryKey(body);
  const members = body.jobId === undefined ? filesOfStage(call, body.stageId) : filesOfJob(call, body.jobId);
  const name = [who.clinicId, body.jobId, body.stageId, recoveryKey].join();
  return onceInTurn(name, () => check(call, members, recoveryKey));
}

function readRecoveryKey(body: Call<Staff>["body"]): Uint8Array {
  const given = readFields(body, { recoveryKey: text(1000) });
  try {
    return decodeRecoveryKey(given.recoveryKey);
  } catch {
    throw new ArchiveFault(RECOVERY_OUTCOMES.BAD_FORMAT);
  }
}

const CHECK_THREAD = new URL("./check-thread.ts", import.meta.url);

async function check(
  { platform, who }: Call<Staff>,
  members: MemberFiles,
  recoveryKey: Uint8Array,
): Promise<Restore> {
  const task = { members, recoveryKey, clinicId: who.clinicId };
  const archive = await onOwnThread(platform, checkArchive, CHECK_THREAD, task);
  if ("outcome" in archive) throw new ArchiveFault(archive.outcome);
  const restore: Restore = { archive, result: null };
  const unknown = archive.returning.filter(({ key }) => !findUpload(platform, key));
  // Runs right after the transaction, which leaves these files behind if it fails.
  setImmediate(() => {
    if (restore.result !== null) return;
    for (const { waitingKey } of archive.returning) platform.files.removeUnfinished(waitingKey);
    for (const { key } of unknown) platform.files.remove(key);
  });
  return restore;
}

function restoreClinic({ platform, who }: Call<Staff>, restore: Restore): string {
  if (restore.result !== null) return restore.result;
  const { jobId, lost, scope } = restore.archive;
  putBack(platform, who, restore.archive);
  journal(platform, who.clinicId, who, {
    action: "import.restore",
    entityType: "export_job",
    entityId: jobId,
  });
  // The archive is sealed, so the owner's screen can't know what it held.
  const merged = scope === "full" ? undefined : scope;
  const result = JSON.stringify({ merged, ...tellLost(platform, who.clinicId, lost) });
  platform.store.afterwards(() => {
    restore.result = result;
  });
  return result;
}

/** Earlier versions remembered the number of lost files alone, and before that an export's id. */
function resultIn(remembered: string): object {
  if (remembered.startsWith("{")) return JSON.parse(remembered);
  return Number(remembered) > 0 ? { lostFiles: Number(remembered) } : {};
}
