// Tells the sync status how much waits and how much needs somebody's attention.
import { attentionCount } from "../device/stored-attention.ts";
import { queueCount, queueList } from "../device/stored-queue.ts";
import { type OfflineScope, workingScope } from "../scope.ts";
import { setQueueDepth } from "../sync-status.ts";
import { hasLeftovers, isAnswered } from "./answered-writes.ts";

let latest = 0;

export async function refreshDepth(scope = workingScope()): Promise<void> {
  if (!scope) return;
  latest += 1;
  const turn = latest;
  const [queued, attention] = await Promise.all([countWaiting(scope), attentionCount(scope)]);
  // ignore these counts when a later call has newer ones, or when the page has left the scope
  if (turn === latest && workingScope()?.db === scope.db) setQueueDepth(queued, attention);
}

/** The rows of the queue are opened only when some of them may be answered already. */
async function countWaiting(scope: OfflineScope): Promise<number> {
  if (!hasLeftovers(scope)) return queueCount(scope);
  return (await queueList(scope)).filter((row) => !isAnswered(scope, row)).length;
}
