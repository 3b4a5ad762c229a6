// Asks the platform to bring the clinic's data back.
import { deviceStorage, readStoredObject, writeStoredObject } from "../../../data/device-storage.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { readAnswerOrNull } from "../../../data/requests/api-fetch.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { staffFetch } from "../../../data/requests/staff-fetch.ts";
import {
  RECOVERY_OUTCOME_CODES,
  RECOVERY_OUTCOMES,
  type RecoveryOutcomeCode,
} from "../../../data/tables/recovery-key.ts";
import { readClinicAnew } from "../../workspace/reads/read-clinic-anew.ts";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import type { RestoreOutcome } from "../recovery-key/RecoveryOutcome.tsx";

const PATH = "/api/staff/import/v4";

export type RestoreSource = {
  /** The id of the export that made the archive. */
  archiveId: Id;
  /** Where the platform has it from a folder. Otherwise it still has the export itself. */
  stageId?: string;
};

export type RestoreAnswer = {
  /** Null when nobody knows what has happened. */
  outcome: RestoreOutcome | null;
  /** Without an answer, the clinic may have been restored all the same. */
  mayBeRestored: boolean;
  /** What the archive was of, if not of the whole clinic. */
  merged?: "patient" | "range";
  /** So many of the clinic's files are sound neither in the archive nor here. */
  lostFiles?: number;
  /** Those of them that belong to a patient, by the day when they were added. */
  lost?: LostPicture[];
};

export type LostPicture = { patientId: Id; date: DayKey };

export const UNCLEAR: RestoreAnswer = { outcome: null, mayBeRestored: true };

/** Never fails. When the clinic may be another one now, everything on the screen is read again. */
export async function restoreClinic(
  clinicId: Id,
  { archiveId, stageId }: RestoreSource,
  recoveryKey: string,
): Promise<RestoreAnswer> {
  const last = readNote();
  const clientRef = (last.archiveId === archiveId && last.clientRef) || newClientRef();
  writeStoredObject(NOTE, { clinicId, archiveId, clientRef, at: Date.now() } satisfies Note);
  const answer = await ask({ ...(stageId ? { stageId } : { jobId: archiveId }), recoveryKey, clientRef });
  if (answer !== UNCLEAR) deviceStorage.remove(NOTE);
  if (answer.mayBeRestored) await readClinicAnew();
  return answer;
}

/**
 * The device notes a restore until its answer is there. If that was lost, or the page was closed, the owner's next try with
 * the same archive has the same `clientRef`. So the platform tells how the restore ended, and doesn't undo what the clinic
 * has written since.
 */
type Note = { clinicId: Id; archiveId: Id; clientRef: string; at: number };

const NOTE = "tvr-unclear-restore";
const NOTE_MS = 24 * 60 * 60_000;

function readNote(): Partial<Note> {
  const note: Partial<Note> = readStoredObject(NOTE);
  return Date.now() - Number(note.at) < NOTE_MS ? note : {};
}

/** Whether nobody knows how the clinic's last restore from this device ended. */
export const isLastUnclear = (clinicId: Id): boolean => readNote().clinicId === clinicId;

async function ask(body: object): Promise<RestoreAnswer> {
  try {
    const request = staffFetch(PATH, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body),
    });
    const response = await whileSignedIn(request);
    if (!response) return UNCLEAR;
    const answer = await readAnswerOrNull(response, PATH);
    const outcome = outcomeIn(answer);
    if (outcome)
      return {
        outcome,
        mayBeRestored: outcome === RECOVERY_OUTCOMES.OK,
        merged: Object(answer).merged,
        lostFiles: Object(answer).lostFiles,
        lost: Object(answer).lost,
      };
    if (response.status === 507) return { outcome: "no-room", mayBeRestored: false };
    if (response.status === 404 && "stageId" in body)
      return { outcome: "ended-by-other", mayBeRestored: false };
    const isRefused = response.status >= 400 && response.status < 500;
    return isRefused ? { outcome, mayBeRestored: false } : UNCLEAR;
  } catch {
    return UNCLEAR;
  }
}

/** The status says nothing about it. */
function outcomeIn(answer: unknown): RecoveryOutcomeCode | null {
  const { outcome, recoveryOutcome } = Object(answer);
  const isCode = (word: unknown) => RECOVERY_OUTCOME_CODES.some((code) => code === word);
  return [outcome, recoveryOutcome].find(isCode) ?? null;
}
