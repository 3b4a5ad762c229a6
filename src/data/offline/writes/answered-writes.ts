// An answered write leaves the queue together with the note of the ids that the clinic has given. While the device can't
// store that, because it is full, the write stays in the queue, but this page neither sends nor counts it any more.
import { type QueueEntry, queueCount, queueDelete, queueList, queueListAll } from "../device/stored-queue.ts";
import { mayHoldUnsent } from "../device/unsent-note.ts";
import type { OfflineScope } from "../scope.ts";
import { idMapRow } from "./id-map.ts";

type Answered = Pick<QueueEntry, "seq"> & { write: Pick<QueueEntry["write"], "createdAt" | "pendingId"> };

/** By mark, with the name of their scope's database. */
const leftovers = new Map<string, { db: string; row: Answered }>();

const markOf = ({ db }: OfflineScope, { seq, write }: Answered) => `${db} ${seq} ${write.createdAt}`;

export const isAnswered = (scope: OfflineScope, row: Answered): boolean => leftovers.has(markOf(scope, row));

const leftoversOf = (scope: OfflineScope) =>
  [...leftovers.values()].filter(({ db }) => db === scope.db).map(({ row }) => row);

/** How many writes wait for the clinic. */
export async function countWaiting(scope: OfflineScope): Promise<number> {
  if (leftoversOf(scope).length === 0) return queueCount(scope);
  return (await queueList(scope)).filter((row) => !isAnswered(scope, row)).length;
}

/** Whether there are older writes in the queue. While the device store can't tell, there may be some. */
export async function hasOlderWrites(scope: OfflineScope, seq: number): Promise<boolean> {
  const rows = await queueListAll(scope);
  return rows ? rows.some((row) => row.seq < seq && !isAnswered(scope, row)) : mayHoldUnsent(scope.db);
}

export async function removeAnswered(scope: OfflineScope, rows: Answered[]): Promise<void> {
  const isNamed = rows.some(({ write }) => write.pendingId);
  const isGone = await queueDelete(
    scope,
    rows.map(({ seq }) => seq),
    isNamed ? idMapRow(scope) : undefined,
  );
  for (const row of rows) {
    if (isGone) leftovers.delete(markOf(scope, row));
    else leftovers.set(markOf(scope, row), { db: scope.db, row });
  }
}

/** Tries again, as there may be room by now. */
export async function removeLeftovers(scope: OfflineScope): Promise<void> {
  const rows = leftoversOf(scope);
  if (rows.length) await removeAnswered(scope, rows);
}
