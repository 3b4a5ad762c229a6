// Asks the platform to bring the clinic's data back.
import { isSame } from "../../data/is-same.ts";
import { forget, recall, remember } from "../../data/page-memory.ts";
import type { Id } from "../../data/records/session.ts";
import { readAnswerOrNull } from "../../data/requests/api-fetch.ts";
import { newClientRef } from "../../data/requests/client-ref.ts";
import { staffFetch } from "../../data/requests/staff-fetch.ts";
import {
  RECOVERY_OUTCOME_CODES,
  RECOVERY_OUTCOMES,
  type RecoveryOutcomeCode,
} from "../../data/tables/recovery-key.ts";
import { readClinicAnew } from "../../workspace/reads/read-clinic-anew.ts";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";

const PATH = "/api/staff/import/v4";

/** An export that the platform still has, or a folder's archive in its staging area. */
export type ArchiveSource = { jobId: Id } | { stageId: string };

export type RestoreAnswer = {
  /** Null when nobody knows what has happened. */
  outcome: RecoveryOutcomeCode | null;
  /** Without an answer, the clinic may have been restored all the same. */
  mayBeRestored: boolean;
};

/** Never fails. When the clinic may be another one now, everything on the screen is read again. */
export async function restoreClinic(source: ArchiveSource, recoveryKey: string): Promise<RestoreAnswer> {
  const answer = await ask({ ...source, recoveryKey, clientRef: referenceOf(source) });
  if (answer.outcome) forget(UNCLEAR);
  if (answer.mayBeRestored) await readClinicAnew();
  return answer;
}

const UNCLEAR = "unclear-restore";

/**
 * The same as last time when nobody knows how that ended: the platform then tells it, and doesn't undo what the clinic has
 * written since.
 */
function referenceOf(source: ArchiveSource): string {
  const last = recall<{ source: ArchiveSource; clientRef: string }>(UNCLEAR, Number.POSITIVE_INFINITY);
  if (last && isSame(last.source, source)) return last.clientRef;
  const clientRef = newClientRef();
  remember(UNCLEAR, { source, clientRef });
  return clientRef;
}

async function ask(body: object): Promise<RestoreAnswer> {
  try {
    const request = staffFetch(PATH, {
      method: "POST",
      headers: { "content-type": "application/json" },
      body: JSON.stringify(body),
    });
    const response = await whileSignedIn(request);
    if (!response) return { outcome: null, mayBeRestored: false };
    const outcome = outcomeIn(await readAnswerOrNull(response, PATH));
    const isRefused = response.status >= 400 && response.status < 500;
    return { outcome, mayBeRestored: outcome ? outcome === RECOVERY_OUTCOMES.OK : !isRefused };
  } catch {
    return { outcome: null, mayBeRestored: true };
  }
}

/** The status says nothing about it. */
function outcomeIn(answer: unknown): RecoveryOutcomeCode | null {
  const { outcome, recoveryOutcome } = Object(answer);
  const isCode = (word: unknown) => RECOVERY_OUTCOME_CODES.some((code) => code === word);
  return [outcome, recoveryOutcome].find(isCode) ?? null;
}
