// Every write that may wait comes through here. It is put into the queue first and then sent, after everything older, so
// that it is safe when the page is closed. It leaves the queue with the server's answer, which the caller gets. When no
// answer comes it stays there, everything read on this device shows it, and the caller gets a provisional answer.
import type { ClientRef } from "../../api/clinic/method.ts";
import type { ClinicData } from "../../api/clinic-source.ts";
import { newClientRef } from "../../requests/client-ref.ts";
import { clinicNow } from "../../requests/clinic-clock.ts";
import { atClinic } from "../../requests/clinic-of-page.ts";
import { fromQueue } from "../../requests/from-queue.ts";
import { isProxysAnswer, isRetryable, statusOf } from "../../requests/request-errors.ts";
import { idbSupported } from "../device/indexed-db.ts";
import { isStoreUnavailable } from "../device/scoped-store.ts";
import { watchAbsence } from "../device/store-tasks.ts";
import { queueUnderWay } from "../device/stored-queue.ts";
import type { QueuedWrite } from "../queued-write.ts";
import { answerHere } from "../reads/waiting-here.ts";
import { leavingAccount, leavingScope, type OfflineScope, readScope, workingScope } from "../scope.ts";
import { isAnswering, likelyOnline, pulseQueued } from "../sync-status.ts";
import { noteReach, unlessSilent, withinLimit } from "./answer-limit.ts";
import { removeAnswered } from "./answered-writes.ts";
import { isNext } from "./drain.ts";
import { hasUnresolvedPending, newPendingId, toServerIds } from "./id-map.ts";
import { oneAfterAnother } from "./in-turn.ts";
import type { WritePolicyEntry } from "./policy/entry.ts";
import type { LaneWrite } from "./replay-lanes.ts";
import { keepTaken } from "./taken-writes.ts";
import { asUnderWay, writesUnderWay } from "./under-way.ts";
import { noteUntilKept } from "./unkept-writes.ts";
import { WRITE_POLICY } from "./write-policy.ts";
import { enqueue, letWait, QueueWriteFailedError } from "./write-queue.ts";

export class OfflineStoreUnavailableError extends Error {
  override readonly name = "OfflineStoreUnavailableError";
  /** When it was sent, the clinic may have it all the same, and only the answer was lost. */
  readonly isUnsent: boolean;

  constructor(op: string, cause: unknown, isUnsent: boolean) {
    super(
      `"${op}" was NOT recorded: the network did not answer and the device store is unavailable, so it could not be queued either — try again when the connection is back`,
      { cause },
    );
    this.isUnsent = isUnsent;
  }
}

/** The page was left before the write lay in the queue, and shown again when its person may have made it elsewhere. */
class PageLeftError extends Error {
  override readonly name = "PageLeftError";
  readonly isUnsent = true;
  override readonly cause = {
    messageEn: "Not saved, because this page was left at once. See what is saved now before you try again.",
    messageAr: "لم يُحفظ هذا لأنك غادرت الصفحة قبل اكتمال الحفظ. راجع المحفوظ الآن قبل أن تعيد المحاولة.",
  };
}

// biome-ignore lint/suspicious/noExplicitAny: each operation has its own arguments
type Send<Answer> = (...args: any[]) => Promise<Answer>;

/** For writes that are not methods of the data source. They also wait after a server error. */
export function writeThroughOp<Answer>(
  op: LaneWrite,
  args: unknown[],
  direct: Send<Answer>,
): Promise<Answer> {
  return write(op, args, direct, (error) => isRetryable(statusOf(error)));
}

/** For the methods of the data source that may wait. They only wait when the clinic hasn't answered. */
export function writeThroughMethod(
  source: ClinicData,
  name: keyof ClinicData,
  args: unknown[],
): Promise<unknown> {
  const send = source[name] as Send<unknown>;
  const isUnanswered = (error: unknown) => statusOf(error) === null || isProxysAnswer(error);
  return write(name, args, send, isUnanswered);
}

/** The arguments with a `clientRef`, the form's own or else a new one, and with the present time unless they have one. */
function withRefAndTime(given: unknown[], { refAt, timeAt }: WritePolicyEntry): unknown[] {
  const args = [...given];
  if (refAt !== undefined) {
    const fields = args[refAt] as ClientRef | undefined;
    args[refAt] = { ...fields, clientRef: fields?.clientRef ?? newClientRef() };
  }
  if (timeAt !== undefined) args[timeAt] ??= new Date(clinicNow()).toISOString();
  return args;
}

type Attempt<Answer> = {
  scope: OfflineScope;
  op: string;
  policy: WritePolicyEntry;
  args: unknown[];
  send: Send<Answer>;
  mayWaitAfter: (error: unknown) => boolean;
  /** To be called when the write lies in the queue, or is being sent without it. */
  noteSafe: () => void;
  /** Since the write was made. */
  absence: ReturnType<typeof watchAbsence>;
};

async function write<Answer>(
  op: string,
  given: unknown[],
  send: Send<Answer>,
  mayWaitAfter: (error: unknown) => boolean,
): Promise<Answer> {
  const policy = WRITE_POLICY[op];
  // Another request may just have found out that the session has ended. Then the write waits for its person.
  const scope = leavingScope();
  if (!policy || !scope || !idbSupported()) return send(...given);
  const args = withRefAndTime(given, policy);
  const absence = watchAbsence();
  try {
    return await noteUntilKept((noteSafe) =>
      keepAndSend({ scope, op, policy, args, send, mayWaitAfter, noteSafe, absence }),
    );
  } catch (error) {
    throw absence.isTooLate() && error instanceof QueueWriteFailedError
      ? new PageLeftError(error.message)
      : error;
  }
}

async function keepAndSend<Answer>(attempt: Attempt<Answer>): Promise<Answer> {
  const { scope } = attempt;
  // Others under way may have to wait too, and this one's provisional answer must include them.
  const isAlone = writesUnderWay().length === 0 && !isStoreUnavailable();
  if (isAlone && !isAnswering()) {
    const { queued, seq } = await oneAfterAnother(scope.db, async () => {
      const queued = await toQueue(attempt);
      return { queued, seq: await enqueue(scope, queued, attempt.absence.isTooLate) };
    });
    attempt.noteSafe();
    return tellWaiting(scope, queued, seq);
  }
  return asUnderWay((lock) => askClinic(attempt, lock));
}

/** The write as the queue stores it. */
async function toQueue({ scope, op, policy, args }: Attempt<unknown>): Promise<QueuedWrite> {
  const known = await toServerIds(scope, args);
  const pendingId = policy.realIdOf && newPendingId();
  const label = policy.label(known);
  return { op, args: known, createdAt: Date.now(), label, pendingId, account: leavingAccount() };
}

async function askClinic<Answer>(attempt: Attempt<Answer>, lock: string): Promise<Answer> {
  const { scope, op, send, mayWaitAfter } = attempt;
  const stored = await oneAfterAnother(scope.db, async () => {
    const queued = await toQueue(attempt);
    const place = await queueUnderWay(scope, queued, lock, attempt.absence.isTooLate);
    if (place) attempt.noteSafe();
    return place ? { ...place, queued } : { answer: await sendPastQueue(attempt, queued) };
  });
  if ("answer" in stored) return stored.answer as Answer;

  const { queued, seq, isFirst } = stored;
  const isTurn = (isFirst || (await isNext(scope, seq))) && isAnswering();
  const sent = await toServerIds(scope, queued.args);
  // a write that names a record which the server has not taken waits too, so that both can be tried again
  const mayGo = isTurn && isWriterHere(scope) && !hasUnresolvedPending(sent);
  // While this page was away, another one may have sent it: the queue knows.
  if (mayGo && !attempt.absence.wasLeft()) {
    try {
      const answer = await noteReach(() =>
        unlessSilent(
          fromQueue(() => atClinic(scope.clinicId, () => send(...sent))),
          `"${op}" was not answered in time`,
        ),
      );
      // Before it leaves the queue: a page that is closed in between would not know of it until the next read.
      await keepAnswer(attempt, queued, answer);
      await removeAnswered(scope, [seq]);
      return answer;
    } catch (error) {
      if (!mayWaitAfter(error)) {
        await removeAnswered(scope, [seq]);
        throw error;
      }
    }
  }
  await letWait(scope, queued, seq);
  return tellWaiting(scope, queued, seq);
}

function keepAnswer(
  { scope, policy }: Attempt<unknown>,
  queued: QueuedWrite,
  answer: unknown,
): Promise<void> {
  const pendingId = policy.realIdOf?.(answer) ?? undefined;
  return keepTaken(scope, [{ ...queued, pendingId, taken: { answer, at: Date.now() } }]);
}

/**
 * When somebody else has signed in, or another tab has switched to another clinic, the server would store the write for
 * the wrong person or clinic.
 */
const isWriterHere = (scope: OfflineScope) =>
  [workingScope(), readScope()].every((present) => present?.db === scope.db);

/**
 * While the device can't store the write, it reaches the server or fails. A change fails too when an older one may still
 * lie in the queue, which would undo it later.
 */
async function sendPastQueue<Answer>(attempt: Attempt<Answer>, queued: QueuedWrite): Promise<Answer> {
  const { scope, op, policy, send, noteSafe, absence } = attempt;
  const isNew = Boolean(policy.realIdOf);
  const mayGo = isNew || (await isNext(scope, Number.POSITIVE_INFINITY));
  const sent = await toServerIds(scope, queued.args);
  if (!mayGo || absence.isTooLate() || !isWriterHere(scope) || hasUnresolvedPending(sent)) {
    throw new QueueWriteFailedError(op);
  }
  noteSafe();
  const hadNetwork = likelyOnline();
  try {
    const answer = await withinLimit(
      atClinic(scope.clinicId, () => send(...sent)),
      `"${op}" was not answered in time`,
    );
    void keepAnswer(attempt, queued, answer);
    return answer;
  } catch (error) {
    if (statusOf(error) !== null) throw error;
    throw new OfflineStoreUnavailableError(op, error, !hadNetwork && !likelyOnline());
  }
}

/** The write is safe in the queue, and all reads show it. Returns a provisional answer. */
async function tellWaiting<Answer>(scope: OfflineScope, queued: QueuedWrite, seq: number): Promise<Answer> {
  pulseQueued();
  return (await answerHere(scope, queued, seq)) as Answer;
}
