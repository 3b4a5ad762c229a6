// Brings a clinic's data back from a sealed archive: from an export that is still here, or from the owner's computer.
// Everything is checked first. Then the records are put back, all or none.
import {
  decodeRecoveryKey,
  RECOVERY_OUTCOMES,
  type RecoveryOutcomeCode,
} from "../../../src/data/tables/recovery-key.ts";
import { readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { findUpload } from "../../core/uploads.ts";
import { journal } from "../staff/activity.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { type ArchiveToCheck, type CheckedArchive, checkArchive } from "./check-archive.ts";
import type { CheckingTask } from "./check-thread.ts";
import { filesOfJob } from "./exports.ts";
import { ArchiveFault } from "./open-archive.ts";
import { inTurn, onOwnThread } from "./own-thread.ts";
import { putBack } from "./put-back.ts";
import { CHUNK_BYTES, filesOfStage, MAX_STATE_BYTES, stageTables, storePiece, useStage } from "./stages.ts";

const STAGE = "/api/staff/import/v4-stage";

export const restore: Area = {
  name: "restore",
  tables: stageTables,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.post(STAGE, useStage, { may: owner, maxBytes: MAX_STATE_BYTES });
    staff.put(STAGE, storePiece, { may: owner, fileBytes: () => CHUNK_BYTES });
    staff.create("/api/staff/import/v4", {
      kind: "restore",
      may: owner,
      prepare: checkOnce,
      make: restoreClinic,
      read: () => ({ outcome: RECOVERY_OUTCOMES.OK }),
    });

    const notSupported = () => {
      throw new Refusal(501, "not_supported");
    };
    staff.post("/api/staff/import/dry-run", notSupported, { may: owner });
    staff.post("/api/staff/import/commit", notSupported, { may: owner });
  },
};

type Restore = { archive: CheckedArchive; isDone: boolean };

/** By source and key. Whoever presses twice, or asks again because no answer came, gets the answer of the first. */
const running = new Map<string, Promise<Restore>>();

const notRestored = (outcome: RecoveryOutcomeCode) => new Refusal(422, "not_restored", { outcome });

async function checkOnce(call: Call<Staff>): Promise<Restore | null> {
  const { platform, who, body } = call;
  if (wasRestored(call)) return null;
  const given = readFields(body, { recoveryKey: text(1000) });
  let recoveryKey: Uint8Array;
  try {
    recoveryKey = decodeRecoveryKey(given.recoveryKey);
  } catch {
    throw notRestored(RECOVERY_OUTCOMES.BAD_FORMAT);
  }
  const members = body.jobId === undefined ? filesOfStage(call, body.stageId) : filesOfJob(call, body.jobId);
  const name = [who.clinicId, body.jobId, body.stageId, recoveryKey].join();
  const before = running.get(name);
  if (before) return before;
  const checking = inTurn(() => check(platform, { members, recoveryKey, clinicId: who.clinicId })).finally(
    () => running.delete(name),
  );
  running.set(name, checking);
  return checking;
}

/** Its check could fail by now, because the archive has expired. */
const wasRestored = ({ platform, who, body }: Call<Staff>): boolean =>
  platform.store.get(
    "select 1 from clientRefs where clinicId = ? and kind = 'restore' and clientRef = ?",
    who.clinicId,
    String(body.clientRef ?? ""),
  ) !== undefined;

async function check(platform: Platform, archive: ArchiveToCheck): Promise<Restore> {
  const { dataFolder } = platform.settings;
  const task = dataFolder && ({ dataFolder, archive } satisfies CheckingTask);
  const checked = task
    ? await onOwnThread<ReturnType<typeof checkArchive>>(new URL("./check-thread.ts", import.meta.url), task)
    : checkArchive(platform, archive);
  if ("outcome" in checked) throw notRestored(checked.outcome);
  // The transaction follows before anything else is done. If it fails, it leaves these files behind.
  setImmediate(() => {
    for (const { key, waitingKey } of checked.lostFiles) {
      platform.files.remove(waitingKey);
      if (!findUpload(platform, key)) platform.files.remove(key);
    }
  });
  return { archive: checked, isDone: false };
}

const SQLITE_CONSTRAINT = 19;
const isConstraint = (error: unknown) => (Object(error).errcode & 0xff) === SQLITE_CONSTRAINT;

/** Answers the id of the export that made the archive. */
function restoreClinic({ platform, who }: Call<Staff>, restore: Restore | null): string {
  if (!restore) throw new Error("the archive was not checked");
  const { jobId } = restore.archive;
  if (restore.isDone) return jobId;
  try {
    putBack(platform, who, restore.archive);
  } catch (error) {
    if (error instanceof ArchiveFault) throw notRestored(error.outcome);
    // Only somebody who made the archive up can bring records that don't fit together.
    if (isConstraint(error)) throw notRestored(RECOVERY_OUTCOMES.CORRUPT);
    throw error;
  }
  journal(platform, who.clinicId, who, {
    action: "import.restore",
    entityType: "export_job",
    entityId: jobId,
  });
  platform.store.afterwards(() => {
    restore.isDone = true;
  });
  return jobId;
}
