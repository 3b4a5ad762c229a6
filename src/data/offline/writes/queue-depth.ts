// Tells the sync status how much waits and how much needs somebody's attention.
import { attentionCount } from "../device/stored-attention.ts";
import { workingScope } from "../scope.ts";
import { setQueueDepth } from "../sync-status.ts";
import { countWaiting } from "./answered-writes.ts";

let latest = 0;

export async function refreshDepth(scope = workingScope()): Promise<void> {
  if (!scope) return;
  latest += 1;
  const turn = latest;
  const [queued, attention] = await Promise.all([countWaiting(scope), attentionCount(scope)]);
  // ignore these counts when a later call has newer ones, or when the page has left the scope
  if (turn === latest && workingScope()?.db === scope.db) setQueueDepth(queued, attention);
}
