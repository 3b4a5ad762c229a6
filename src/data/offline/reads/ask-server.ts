// Sends a read to the server, notes whether the server could be reached, and keeps the answer on the device for the
// person who asked.
import type { StaffSession } from "../../records/session.ts";
import { settledWrites } from "../../requests/api-fetch.ts";
import { expectAnswer } from "../../requests/silence.ts";
import { cachePut } from "../device/stored-cache.ts";
import { queueList } from "../device/stored-queue.ts";
import { isLongList } from "../read-policy.ts";
import {
  currentScope,
  markScope,
  type OfflineScope,
  readScope,
  type ScopeMark,
  workingScope,
} from "../scope.ts";
import { scopeFromSession } from "../session-scope.ts";
import { getSyncSnapshot, markReachable, markSynced, markUnreachable } from "../sync-status.ts";
import { drain, drainNow } from "../writes/drain.ts";
import { keepMissed, takenSoFar } from "../writes/taken-writes.ts";
import { isFoundHere } from "./patients-here.ts";
import { isOfflineReadFailure } from "./read-signals.ts";
import { answerWithWaiting, type Place } from "./waiting-here.ts";

export type Answer<Value> = {
  value: Value;
  /** Whether a write has settled since the read began, so that the value may be from before it. */
  isOvertaken(): boolean;
};

type Keep = (scope: OfflineScope) => Promise<void>;

/** Answers that came before the server had named the scope, by key. They are kept as soon as it has. */
const early = new Map<string, { mark: ScopeMark; keep: Keep }>();

export async function askServer<Value>(place: Place, fetch: () => Promise<Value>): Promise<Answer<Value>> {
  const scope = currentScope();
  const mark = markScope();
  const writer = scopeOfWriter();
  const ask = () => ({
    startedAt: Date.now(),
    writesBefore: settledWrites(),
    takenBefore: takenSoFar(),
    queuedBefore: getSyncSnapshot().queuedPulse,
    waiting: writer ? queueList(writer) : [],
    answer: isLongList(place.key) ? fetch() : expectAnswer(fetch()),
  });
  try {
    let asked = ask();
    let told = await asked.answer;
    const hadWaiting =
      (await asked.waiting).length > 0 || asked.queuedBefore !== getSyncSnapshot().queuedPulse;
    // What waited has been sent meanwhile, and this answer may be from before.
    if (hadWaiting && asked.writesBefore !== settledWrites()) {
      asked = ask();
      told = await asked.answer;
    }
    const { startedAt, writesBefore, takenBefore } = asked;
    // A server that takes no writes at the moment may still answer reads. Null is a refusal.
    const isAnswer = writer !== null && told !== null;
    const { known, shown } = isAnswer
      ? await answerWithWaiting(writer, place, told, await asked.waiting)
      : { known: told, shown: told };
    const value = shown as Value;
    const wasAway = getSyncSnapshot().connectivity === "offline";
    markSynced();
    // No event tells when a server is back, so send what waits now. Its next answers then include it.
    if (wasAway) void sendWhatWaits();
    const keep: Keep = async (owner) => {
      // The server may name another clinic than the one whose writes waited.
      const own = owner.db === writer?.db ? known : told;
      if (own === null || isFoundHere(place.key, own)) return;
      await cachePut(owner, place.group, place.key, own, startedAt);
      await keepMissed(owner, place, takenBefore);
    };
    if (place.group === "getSession") void keepSession(value as StaffSession, scope, mark, keep);
    else void keepFor(scope, place.key, mark, keep);
    return { value, isOvertaken: () => writesBefore !== settledWrites() };
  } catch (error) {
    if (isOfflineReadFailure(error)) markUnreachable();
    else markReachable();
    throw error;
  }
}

const REST_MS = 10_000;
/** When the last attempt began; 0 once one has sent everything. */
let triedAt = 0;

/**
 * Sends at once, without the rest of a write's pause. A server that answers reads but no writes seems to be back with
 * every read. So after an attempt in vain the pauses count for a while.
 */
async function sendWhatWaits(scope = workingScope()): Promise<void> {
  // The device's clock may have been set back.
  if (Math.abs(Date.now() - triedAt) < REST_MS) return void drain(scope);
  triedAt = Date.now();
  if (await drainNow(scope)) triedAt = 0;
}

/**
 * Whose waiting writes belong in the answers. A page that was opened without a network has writes before the server has
 * named anybody to it: then it's the scope that the device remembers. Null after another tab switched to another clinic.
 */
function scopeOfWriter(): OfflineScope | null {
  const scope = workingScope();
  return scope?.db === readScope()?.db ? scope : null;
}

async function keepFor(scope: OfflineScope | null, key: string, mark: ScopeMark, keep: Keep): Promise<void> {
  if (!scope) early.set(key, { mark, keep });
  else if (currentScope()?.db === scope.db) await keep(scope);
}

async function keepSession(
  session: StaffSession,
  before: OfflineScope | null,
  mark: ScopeMark,
  keep: Keep,
): Promise<void> {
  const scope = scopeFromSession(session, mark);
  if (!scope) return;
  // The pages before this one may have tried in vain.
  if (scope.db !== before?.db) void sendWhatWaits(scope);
  const ofThisPerson = [...early.values()].filter(
    ({ mark: { account, wipes } }) => account === mark.account && wipes === mark.wipes,
  );
  early.clear();
  await Promise.all([keep(scope), ...ofThisPerson.map((answer) => answer.keep(scope))]);
}
