// Every write that may wait comes through here, one after another. It goes to the server while that answers and nothing
// older waits. Otherwise it is stored in the queue and shown in the copies on this device, and the caller gets a
// provisional result.
import type { ClinicData } from "../../api/clinic-source.ts";
import type { StaffSession } from "../../records/session.ts";
import { newClientRef } from "../../requests/client-ref.ts";
import { isRetryable, statusOf } from "../../requests/request-errors.ts";
import { idbSupported } from "../device/indexed-db.ts";
import { isStoreUnavailable } from "../device/scoped-store.ts";
import { cacheGet } from "../device/stored-cache.ts";
import { type OfflineScope, readScope, workingScope } from "../scope.ts";
import { likelyOnline, markReachable, markUnreachable, pulseQueued } from "../sync-status.ts";
import { withinLimit } from "./answer-limit.ts";
import { sendOlderFirst } from "./drain.ts";
import { hasUnresolvedPending, toServerIds } from "./id-map.ts";
import { inTurn } from "./in-turn.ts";
import type { WritePolicyEntry } from "./policy/entry.ts";
import type { LaneWrite } from "./replay-lanes.ts";
import { WRITE_POLICY } from "./write-policy.ts";
import { enqueue } from "./write-queue.ts";

export class OfflineStoreUnavailableError extends Error {
  override readonly name = "OfflineStoreUnavailableError";

  constructor(op: string, cause: unknown) {
    super(
      `"${op}" was NOT recorded: the network did not answer and the device store is unavailable, so it could not be queued either — try again when the connection is back`,
      { cause },
    );
  }
}

// biome-ignore lint/suspicious/noExplicitAny: each operation has its own arguments
type Send<Answer> = (...args: any[]) => Promise<Answer>;

/** For writes that are not methods of the data source. They also wait after a server error. */
export function writeThroughOp<Answer>(
  op: LaneWrite,
  args: unknown[],
  direct: Send<Answer>,
): Promise<Answer> {
  return write(op, args, direct, isRetryable);
}

/** For the methods of the data source that may wait. They only wait when no answer came. */
export function writeThroughMethod(
  source: ClinicData,
  name: keyof ClinicData,
  args: unknown[],
): Promise<unknown> {
  const send = source[name] as Send<unknown>;
  const isUnanswered = (status: number | null) => status === null;
  return write(name, withReference(args, WRITE_POLICY[name]?.newRecordAt), send, isUnanswered);
}

/** The arguments with a `clientRef` in the one at `place`: the form's own, or else a new one. */
function withReference(args: unknown[], place: number | undefined): unknown[] {
  if (place === undefined) return args;
  const marked = [...args];
  marked[place] = { clientRef: newClientRef(), ...(args[place] as object | undefined) };
  return marked;
}

async function write<Answer>(
  op: string,
  args: unknown[],
  send: Send<Answer>,
  mayWaitAfter: (status: number | null) => boolean,
): Promise<Answer> {
  const policy = WRITE_POLICY[op];
  const scope = workingScope();
  if (!policy || !scope || !idbSupported()) return send(...withReference(args, WRITE_POLICY[op]?.changesAt));
  return inTurn(scope.db, async () => {
    const isFirst = likelyOnline() && (await sendOlderFirst(scope));
    const known = await toServerIds(scope, args);
    const sent = withReference(known, policy.changesAt);
    // When somebody else has signed in, or another tab has switched to another clinic, the server would store the write
    // for the wrong person or clinic.
    const isWriterHere = [workingScope(), readScope()].every((present) => present?.db === scope.db);
    if (isWriterHere && isStoreUnavailable()) return guardStoreUnavailable(op, () => send(...sent));
    // a write that names a record which the server has not taken waits too, so that both can be tried again
    if (isWriterHere && isFirst && !hasUnresolvedPending(known)) {
      try {
        const answer = await withinLimit(send(...sent), `"${op}" was not answered in time`);
        markReachable();
        return answer;
      } catch (error) {
        const status = statusOf(error);
        if (status === null) markUnreachable();
        else markReachable();
        if (!mayWaitAfter(status)) throw error;
      }
    }
    return (await queueOptimisticWrite(op, policy, known, sent, scope)) as Answer;
  });
}

/** While the device store is not used nothing can wait: the write reaches the server or fails. */
async function guardStoreUnavailable<Answer>(op: string, send: () => Promise<Answer>): Promise<Answer> {
  try {
    return await send();
  } catch (error) {
    throw statusOf(error) === null ? new OfflineStoreUnavailableError(op, error) : error;
  }
}

async function queueOptimisticWrite(
  op: string,
  policy: WritePolicyEntry,
  args: unknown[],
  sent: unknown[],
  scope: OfflineScope,
): Promise<unknown> {
  const copy = await cacheGet(scope, "getSession", "getSession");
  const session = (copy?.value ?? null) as StaffSession | null;
  const { result, change } = await policy.prepare(args, { scope, session });
  const pendingId = policy.pendingIdOf?.(result) ?? undefined;
  await enqueue(scope, { op, args: sent, createdAt: Date.now(), label: policy.label(args), pendingId });
  pulseQueued();
  // the write is safe in the queue, even when the copies cannot show it
  await change().catch((error) =>
    console.warn(`[offline] "${op}" waits, but the copies do not show it`, error),
  );
  return result;
}
