// An answered write leaves the queue together with the note of the ids that the clinic has given. While the device can't
// store that, because it is full, the write stays in the queue, but this page neither sends nor counts it any more.
import { queueDelete } from "../device/stored-queue.ts";
import { type OfflineScope, stayOf } from "../scope.ts";
import { idMapRow } from "./id-map.ts";

/** The numbers of answered writes that are still in the queue, by stay, because a new database counts from 1 again. */
const leftovers = new Map<string, Set<number>>();

const leftoversOf = (scope: OfflineScope) => leftovers.get(stayOf(scope)) ?? new Set<number>();

export const hasLeftovers = (scope: OfflineScope) => leftoversOf(scope).size > 0;

export const isAnswered = (scope: OfflineScope, { seq }: { seq: number }) => leftoversOf(scope).has(seq);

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
  if (hasLeftovers(scope)) await removeAnswered(scope, [...leftoversOf(scope)], true);
}
