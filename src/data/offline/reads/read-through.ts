// The reads that are kept on the device. The server answers them, or else this device's copy, whatever its age, or else
// they fail. A screen that can be repainted gets a recent copy at once, and the fresh value when it comes.
import type { ClinicData } from "../../api/clinic-source.ts";
import type { Id } from "../../records/session.ts";
import { ApiNetworkError, lastMutationMs } from "../../requests/api-fetch.ts";
import { onAuthLoss } from "../../requests/auth-lost.ts";
import { signedInPerson } from "../../requests/held-session.ts";
import { ofSession } from "../../requests/of-session.ts";
import { forgetRunningReads } from "../../requests/shared-reads.ts";
import { answersSoFar, isSilent, whenSilent } from "../../requests/silence.ts";
import { withinTime } from "../../requests/within-time.ts";
import { idbSupported } from "../device/indexed-db.ts";
import {
  isLongList,
  LEDGER_GROUP,
  PENDING_PREFIX,
  READ_POLICY,
  SWR_MAX_AGE_MS,
  searchOfKey,
} from "../read-policy.ts";
import { currentScope, type OfflineScope, workingScope } from "../scope.ts";
import { getSyncSnapshot, likelyOnline, markUnreachable } from "../sync-status.ts";
import { hasUnresolvedPending, toServerIds } from "../writes/id-map.ts";
import { type Answer, askServer } from "./ask-server.ts";
import { catchUp } from "./catch-up.ts";
import { askLedger } from "./ledger-here.ts";
import { newestCopy, sameCopy } from "./newest-copy.ts";
import {
  currentSignals,
  isOfflineReadFailure,
  noteCacheServe,
  OfflineReadUnavailableError,
  type ReadSignals,
} from "./read-signals.ts";
import { traceDecision, traceUnkept } from "./read-trace.ts";
import { accepts, announceRevalidated, currentRepainter, type RevalidationResult } from "./revalidation.ts";
import type { Copy, Place } from "./waiting-here.ts";

const PATIENCE_MS = 15_000;

/** Background reads under way, by scope and key. */
const rereads = ofSession(() => new Set<string>());

export async function readThroughMethod(
  source: ClinicData,
  name: keyof ClinicData,
  args: unknown[],
): Promise<unknown> {
  const repainter = currentRepainter();
  const signals = currentSignals();
  // This read may give up only after the next sign-in. There, nothing must wait for its answer.
  const own = rereads();
  const keyOf = READ_POLICY[name] as ((...args: unknown[]) => string) | undefined;
  const method = source[name] as (...args: unknown[]) => Promise<unknown>;
  if (!keyOf || !idbSupported()) {
    traceUnkept(name);
    const told = await answerOrCopy(name, method(...args), async () => null);
    if ("answer" in told) return told.answer;
    throw told.failure;
  }
  let known = await toServerIds(workingScope(), args);
  if (hasUnresolvedPending(known)) known = await catchUp(args);
  const isOnlyHere = hasUnresolvedPending(known);
  const place = { group: name, key: keyOf(...known) };
  // the key that the screen knows
  const askedKey = keyOf(...args);
  const askOnce = async () => {
    // everything else waits for the session, so the session waits for nothing
    if (name !== "getSession") await catchUp([]);
    const fetch = () => method(...known);
    return name === LEDGER_GROUP ? askLedger(known[0] as Id, fetch) : askServer(place, fetch);
  };
  const ask = () => askAgainIfLost(place, askOnce);

  const isOnline = likelyOnline() && !isOnlyHere;
  const isWatched = accepts(repainter, askedKey);
  const scope = isOnline ? currentScope() : workingScope();
  const findCopy = async () => {
    if (!isOnline) return newestCopy(scope, place, known);
    const copy = isWatched || isLongList(place.key) ? await sameCopy(scope, place) : null;
    return copy && isWatched && isRecent(copy) && !hasFoundNobody(place, copy) ? copy : null;
  };
  // The clinic doesn't send a long list again that the device has. So its copy is opened before the clinic is asked.
  const isAskedAtOnce = isOnline && !isLongList(place.key) && !isReadAgain(own, scope, askedKey);
  const answer = isAskedAtOnce ? begin(ask) : null;
  const copy = await (answer ? unlessAnswered(answer, findCopy()) : findCopy());
  await traceDecision(scope, { group: name, key: askedKey }, copy ? "store" : "network", {
    reader: repainter !== null,
    consumer: isWatched,
  });
  if (copy) {
    if (isOnline && scope) void readAgain(own, scope, askedKey, ask, answer);
    return serve(copy, signals);
  }
  if (isOnlyHere)
    throw new OfflineReadUnavailableError(name, new Error("the server does not know the record"));
  const asked = answer ?? begin(ask);
  const findLast = async () => (signals.isForClinic ? null : newestCopy(workingScope(), place, known));
  const told = await answerOrCopy(name, asked, findLast, isWatched);
  if ("answer" in told) return told.answer.value;
  signals.transportFailed = true;
  if (!told.copy) throw new OfflineReadUnavailableError(name, told.failure);
  // The answer may still be on its way.
  const reader = workingScope();
  if (reader) void readAgain(own, reader, askedKey, ask, asked);
  return serve(told.copy, signals);
}

/**
 * One request can get lost while the clinic answers others, and browsers wait for it for minutes. So it is sent once more, and
 * the first answer counts, also a refusal. A long list may take long, and would only take longer if it was asked for twice.
 */
async function askAgainIfLost<Value>({ key }: Place, ask: () => Promise<Value>): Promise<Value> {
  const answer = ask();
  if (isLongList(key)) return answer;
  const person = signedInPerson();
  let hasLeft = false;
  const stopListening = onAuthLoss(() => {
    hasLeft = true;
  });
  const tooLate = new Error("no answer in time");
  try {
    return await withinTime(answer, PATIENCE_MS, () => tooLate);
  } catch (failure) {
    if (failure !== tooLate) throw failure;
    // Never in the name of somebody who has signed in meanwhile. On a silent line `staff-sender.ts` sends all reads again.
    if (hasLeft || signedInPerson() !== person || isSilent()) return answer;
    // The new request would join the lost one.
    forgetRunningReads();
    const again = ask();
    return Promise.race([
      orElse(answer, () => again),
      // The first one may never be answered.
      orElse(again, (failure) => withinTime(answer, PATIENCE_MS, () => failure)),
    ]);
  } finally {
    stopListening();
  }
}

/** When `request` gets no answer, that of `other` counts. */
const orElse = <Value>(request: Promise<Value>, other: (failure: Error) => Promise<Value>): Promise<Value> =>
  request.catch((failure) => {
    if (isOfflineReadFailure(failure)) return other(failure);
    throw failure;
  });

/** Whoever waits for it later gets its failure too. */
function begin<Value>(ask: () => Promise<Value>): Promise<Value> {
  const answer = ask();
  answer.catch(() => {});
  return answer;
}

/** The copy, or null when the answer comes sooner: then nobody needs it. */
const unlessAnswered = (answer: Promise<unknown>, copy: Promise<Copy | null>): Promise<Copy | null> =>
  Promise.race([
    copy,
    answer.then(
      () => null,
      () => copy,
    ),
  ]);

type Told<Value> = { answer: Value } | { copy: Copy | null; failure: unknown };

/**
 * The clinic's answer, or the last copy when none comes. Some networks let requests hang. Then the copy shows as soon as the
 * clinic is silent, and after a while also when it only answers others. Without a copy a slow answer is better, and so it is
 * with one of a part only, unless the reader gets the answer later. One that comes too late is still kept on the device.
 */
async function answerOrCopy<Value>(
  name: string,
  asked: Promise<Value>,
  findLast: () => Promise<Copy | null>,
  isWatched = false,
): Promise<Told<Value>> {
  // Without the session no screen shows.
  const isPatient = name !== "getSession" && getSyncSnapshot().connectivity === "online";
  const before = answersSoFar();
  const tooLate = new ApiNetworkError(name, false, "no answer in time");
  const inTime = (watch?: typeof whenSilent) => withinTime(asked, PATIENCE_MS, () => tooLate, watch);
  let wait = inTime(whenSilent);
  for (let isFirst = true; ; isFirst = false) {
    try {
      return { answer: await wait };
    } catch (failure) {
      if (!isOfflineReadFailure(failure)) throw failure;
      // On a slow line a long list takes longer, and the server answers nevertheless.
      if (failure === tooLate && !isSilent() && answersSoFar() === before) markUnreachable();
      const copy = await findLast();
      const isEnough = copy && (!copy.missing || (isWatched && isSilent()));
      if (isEnough || !isFirst || failure !== tooLate) return { copy, failure };
      wait = isPatient ? asked : inTime();
    }
  }
}

/** For reads that are not methods of the data source. They are never repainted. Null is a refusal and is not kept. */
export async function readThroughOp<Value>(
  group: string,
  key: string,
  fetch: () => Promise<Value>,
  signals = currentSignals(),
): Promise<Value> {
  if (!idbSupported()) {
    traceUnkept(group);
    return fetch();
  }
  const place = { group, key };
  const isOnlyHere = key.includes(`|${PENDING_PREFIX}`);
  const findLast = () => sameCopy(workingScope(), place);
  let copy: Copy | null;
  if (likelyOnline() && !isOnlyHere) {
    await traceDecision(currentScope(), place, "network");
    const asked = askAgainIfLost(place, () => askServer(place, fetch));
    const told = await answerOrCopy(group, asked, findLast);
    if ("answer" in told) return told.answer.value;
    signals.transportFailed = true;
    ({ copy } = told);
  } else copy = await findLast();
  await traceDecision(workingScope(), place, copy ? "store" : "network");
  return copy ? (serve(copy, signals) as Value) : fetch();
}

/** Whether a screen may show the copy while there is a network. */
function isRecent({ ts }: Copy): boolean {
  const age = Date.now() - ts;
  // a copy dated in the future was made before the clock was set back, and may be older than the last write
  return age >= 0 && age <= SWR_MAX_AGE_MS && ts > lastMutationMs();
}

/** Of a search. The list beside it may be newer, and show whom it looks for. */
const hasFoundNobody = ({ key }: Place, { value }: Copy) => Boolean(searchOfKey(key)) && isEmpty(value);

const isEmpty = (value: unknown) => Array.isArray(value) && value.length === 0;

const isReadAgain = (own: Set<string>, scope: OfflineScope | null, askedKey: string) =>
  own.has(`${scope?.db}::${askedKey}`);

/** `own`: the background reads of the session in which this one began. `begun`: the answer that is on its way already. */
async function readAgain(
  own: Set<string>,
  scope: OfflineScope,
  askedKey: string,
  ask: () => Promise<Answer<unknown>>,
  begun: Promise<Answer<unknown>> | null = null,
): Promise<void> {
  if (isReadAgain(own, scope, askedKey)) return;
  const read = `${scope.db}::${askedKey}`;
  own.add(read);
  const tell = (result: RevalidationResult) => {
    if (own === rereads() && currentScope()?.db === scope.db) announceRevalidated(askedKey, result);
  };
  try {
    let answer = await (begun ?? ask());
    // the answer may lack a write that the screen already shows
    while (answer.isOvertaken()) answer = await ask();
    own.delete(read);
    // At once: when the device has stored it, the screen may already show something newer.
    tell({ ok: true, value: answer.value });
  } catch (error) {
    own.delete(read);
    if (!isOfflineReadFailure(error)) tell({ ok: false, error });
  }
}

function serve(copy: Copy, signals: ReadSignals): unknown {
  noteCacheServe(signals);
  if (copy.missing) signals.missing = copy.missing;
  return copy.value;
}
