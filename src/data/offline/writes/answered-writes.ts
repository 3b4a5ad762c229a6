// An answered write leaves the queue together with the note of the ids that the clinic has given. While the device can't
// store that, because it is full, the write stays in the queue, but this page neither sends nor counts it any more.
import { queueCount, queueDelete, queueList, queueListAll } from "../device/stored-queue.ts";
import { mayHoldUnsent } from "../device/unsent-note.ts";
import { type OfflineScope, stayOf } from "../scope.ts";
import { idMapRow } from "./id-map.ts";

/** The numbers of answered writes that are still in the queue, by stay, because a new database counts from 1 again. */
const leftovers = new Map<string, Set<number>>();

const leftoversOf = (scope: OfflineScope) => leftovers.get(stayOf(scope)) ?? new Set<number>();

export const isAnswered = (scope: OfflineScope, { seq }: { seq: number }) => leftoversOf(scope).has(seq);

/** How many writes wait for the clinic. */
export async function countWaiting(scope: OfflineScope): Promise<number> {
  if (leftoversOf(scope).size === 0) return queueCount(scope);
  return (await queueList(scope)).filter((row) => !isAnswered(scope, row)).length;
}

/** Whether there are older writes in the queue. While the device store can't tell, there may be some. */
export async function hasOlderWrites(scope: OfflineScope, seq: number): Promise<boolean> {
  const rows = await queueListAll(scope);
  return rows ? rows.some((row) => row.seq < seq && !isAnswered(scope, row)) : mayHoldUnsent(scope.db);
}

/** `isNamed`: the server has given an id to one of the records that these writes made. */
export async function removeAnswered(scope: OfflineScope, seqs: number[], isNamed = false): Promise<void> {
  const isGone = await queueDelete(scope, seqs, isNamed ? idMapRow(scope) : undefined);
  const left = leftoversOf(scope);
  for (const seq of seqs) {
    if (isGone) left.delete(seq);
    else left.add(seq);
  }
  leftovers.set(stayOf(scope), left);
}

/** Tries again, as there may be room by now. */
export async function removeLeftovers(scope: OfflineScope): Promise<void> {
  const left = leftoversOf(scope);
  if (left.size > 0) await removeAnswered(scope, [...left], true);
}
