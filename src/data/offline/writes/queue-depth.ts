// Tells the sync status how much waits and how much needs somebody's attention.
import { attentionCount } from "../device/stored-attention.ts";
import { queueCount, queueList } from "../device/stored-queue.ts";
import { isOver, type OfflineScope, workingScope } from "../scope.ts";
import { setQueueDepth } from "../sync-status.ts";
import { hasLeftovers, isAnswered } from "./answered-writes.ts";

let latest = Promise.resolve();

/** The page may have left the scope. What began before a sign-out can count nothing, also when the same person is back. */
const isHere = (scope: OfflineScope) => !isOver(scope) && workingScope()?.db === scope.db;

/** Resolves when the status has these counts, or those of a later call. */
export function refreshDepth(scope = workingScope()): Promise<void> {
  if (!scope || !isHere(scope)) return Promise.resolve();
  const mine: Promise<void> = Promise.all([countWaiting(scope), attentionCount(scope)]).then((counts) => {
    if (latest !== mine) return latest;
    if (isHere(scope)) setQueueDepth(...counts);
  });
  latest = mine;
  return mine;
}

/** The rows of the queue are opened only when some of them may be answered already. */
async function countWaiting(scope: OfflineScope): Promise<number> {
  if (!hasLeftovers(scope)) return queueCount(scope);
  return (await queueList(scope)).filter((row) => !isAnswered(scope, row)).length;
}
