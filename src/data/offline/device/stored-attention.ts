// The attention list: writes that somebody must look at.
import type { Attention, AttentionEntry, QueuedWrite } from "../queued-write.ts";
import type { OfflineScope } from "../scope.ts";
import { openEnvelope } from "./envelope.ts";
import { req } from "./indexed-db.ts";
import { type AttentionRecord, contextOf } from "./schema.ts";
import { inStore } from "./scoped-store.ts";
import { noteUnsent } from "./unsent-note.ts";
import { newAttentionRow, newQueueRow } from "./waiting-rows.ts";

/**
 * The row is made before the transaction begins, because an IndexedDB transaction ends by itself
 * when it has no request to wait for. `add` refuses an id that is already there instead of
 * replacing that entry.
 */
export function attentionAdd(scope: OfflineScope, entry: Attention): Promise<void> {
  return inStore(scope, undefined, async (store) => {
    const row = await newAttentionRow(store.key, entry);
    await store.write(["attention"], (tx) => void tx.objectStore("attention").add(row));
  });
}

/** Newest first. */
export function attentionList(scope: OfflineScope): Promise<AttentionEntry[]> {
  return inStore<AttentionEntry[]>(scope, [], async (store) => {
    const rows: AttentionRecord[] = await store.read("attention", (attention) => attention.getAll());
    const entries = await Promise.all(
      rows.map(async ({ id, ts, env }) => {
        // The row's own `id` and `ts` are laid over what was sealed. An entry that opens as null
        // is left out of the list below.
        const entry = (await openEnvelope(store.key, contextOf.attention({ id }), env)) as Attention | null;
        return entry && { ...entry, id, ts };
      }),
    );
    return entries.filter((entry) => entry !== null).sort((one, other) => other.ts - one.ts);
  });
}

/**
 * Counts rows without opening them, so it can be higher than the length of `attentionList` when an
 * entry can't be opened.
 */
export function attentionCount(scope: OfflineScope): Promise<number> {
  return inStore(scope, 0, (store) => store.read("attention", (attention) => attention.count()));
}

/**
 * Deleting an id that isn't there is no error in IndexedDB.
 */
export function attentionDelete(scope: OfflineScope, id: string): Promise<void> {
  return inStore(scope, undefined, (store) =>
    store.write(["attention"], (tx) => void tx.objectStore("attention").delete(id)),
  );
}

/**
 * Takes an entry off the list and puts its write at the end of the queue, both or neither. False when neither
 * happened: the device store failed, or the entry was gone.
 */
export function attentionToQueue(scope: OfflineScope, id: string, write: QueuedWrite): Promise<boolean> {
  return inStore(scope, false, async (store) => {
    const row = await newQueueRow(store.key, write);
    // Both stores are in one transaction, so if the `add` fails, the `delete` is undone too.
    return store.write(["queue", "attention"], async (tx) => {
      const attention = tx.objectStore("attention");
      // `delete` would succeed for a missing id as well. Without this check, a second call for the
      // same entry would queue its write twice.
      if (!(await req(attention.count(id)))) return false;
      attention.delete(id);
      tx.objectStore("queue").add(row);
      noteUnsent(scope.db, true);
      return true;
    });
  });
}
