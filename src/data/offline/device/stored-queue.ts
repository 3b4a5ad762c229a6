// The writes that wait for the network, in the order in which they were made.
import type { Attention, QueuedWrite } from "../queued-write.ts";
import type { OfflineScope } from "../scope.ts";
import { openEnvelope } from "./envelope.ts";
import { req } from "./indexed-db.ts";
import { contextOf, type QueueRecord } from "./schema.ts";
import { inStore, type StoreAccess } from "./scoped-store.ts";
import { newAttentionRow, newQueueRow } from "./waiting-rows.ts";

export type QueueEntry = Pick<QueueRecord, "seq" | "attempts" | "nextAt"> & { write: QueuedWrite };

/** The new entry's number; null when the device store did not take it. */
export function queuePush(scope: OfflineScope, write: QueuedWrite): Promise<number | null> {
  return inStore<number | null>(scope, null, async (store) => {
    const row = await newQueueRow(store.key, write);
    return store.write(["queue"], async (tx) => Number(await req(tx.objectStore("queue").add(row))));
  });
}

export function queueList(scope: OfflineScope): Promise<QueueEntry[]> {
  return inStore<QueueEntry[]>(scope, [], async (store) => {
    const rows: QueueRecord[] = await store.read("queue", (queue) => queue.getAll());
    const entries = await Promise.all(rows.map((row) => openRow(store, row)));
    return entries.filter((entry) => entry !== null);
  });
}

export function queueBackoff(
  scope: OfflineScope,
  seq: number,
  attempts: number,
  nextAt: number,
): Promise<void> {
  return inStore(scope, undefined, (store) =>
    store.write(["queue"], async (tx) => {
      const queue = tx.objectStore("queue");
      const row: QueueRecord | undefined = await req(queue.get(seq));
      if (row) queue.put({ ...row, attempts, nextAt });
    }),
  );
}

/** False when the device store failed, and the entry may still be there. */
export function queueDelete(scope: OfflineScope, seq: number): Promise<boolean> {
  return inStore(scope, false, async (store) => {
    await store.write(["queue"], (tx) => void tx.objectStore("queue").delete(seq));
    return true;
  });
}

export function queueCount(scope: OfflineScope): Promise<number> {
  return inStore(scope, 0, (store) => store.read("queue", (queue) => queue.count()));
}

/**
 * Takes a write out of the queue and puts it on the attention list, both or neither. False when neither happened: the
 * device store failed, or the write had left the queue.
 */
export function queueToAttention(scope: OfflineScope, seq: number, entry: Attention): Promise<boolean> {
  return inStore(scope, false, async (store) => {
    const row = await newAttentionRow(store.key, entry);
    return store.write(["queue", "attention"], async (tx) => {
      const queue = tx.objectStore("queue");
      if (!(await req(queue.count(seq)))) return false;
      queue.delete(seq);
      tx.objectStore("attention").add(row);
      return true;
    });
  });
}

async function openRow({ key }: StoreAccess, row: QueueRecord): Promise<QueueEntry | null> {
  const write = (await openEnvelope(key, contextOf.queue(), row.env)) as QueuedWrite | null;
  return write && { seq: row.seq, attempts: row.attempts, nextAt: row.nextAt, write };
}
