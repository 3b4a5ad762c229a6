// The writes that the clinic has not answered yet, in the order in which they were made. Some wait for the network.
// Others are under way: the screen that made them still waits for the clinic's own answer.
import type { Attention, QueuedWrite } from "../queued-write.ts";
import { isOver, type OfflineScope } from "../scope.ts";
import { openEnvelope, sealEnvelope } from "./envelope.ts";
import { req } from "./indexed-db.ts";
import { contextOf, type MetaRecord, type QueueRecord, UNDER_WAY } from "./schema.ts";
import { inStore, type StoreAccess } from "./scoped-store.ts";
import { noteUnsent } from "./unsent-note.ts";
import { newAttentionRow, newQueueRow } from "./waiting-rows.ts";

export type QueueEntry = Pick<QueueRecord, "seq" | "attempts" | "nextAt" | "underWay"> & {
  write: QueuedWrite;
};
export type WaitingWrite = Pick<QueueEntry, "seq" | "write">;

/**
 * The new entry's number; null when the device store did not take it. `isTooLate` is asked at the last moment, because the page
 * may be left and shown again before that.
 */
export async function queuePush(
  scope: OfflineScope,
  write: QueuedWrite,
  isTooLate = () => false,
): Promise<number | null> {
  return (await add(scope, write, isTooLate))?.seq ?? null;
}

/** Adds a write that is sent at once. `isFirst`: nothing older is in the queue. */
export function queueUnderWay(
  scope: OfflineScope,
  write: QueuedWrite,
  lock: string,
  isTooLate = () => false,
): Promise<{ seq: number; isFirst: boolean } | null> {
  return add(scope, write, isTooLate, { nextAt: UNDER_WAY, underWay: lock });
}

function add(
  scope: OfflineScope,
  write: QueuedWrite,
  isTooLate: () => boolean,
  fields: Partial<QueueRecord> = {},
) {
  return inStore<{ seq: number; isFirst: boolean } | null>(scope, null, async (store) => {
    const row = { ...(await newQueueRow(store.key, write)), ...fields };
    const place = await store.write(["queue"], async (tx) => {
      if (isTooLate()) throw new Error("the page was left meanwhile");
      const queue = tx.objectStore("queue");
      const [seq, count] = await Promise.all([req(queue.add(row)), req(queue.count())]);
      noteUnsent(scope.db, true);
      return { seq: Number(seq), isFirst: count === 1 };
    });
    openedWith(store).set(place.seq, Promise.resolve(JSON.parse(JSON.stringify(write))));
    return place;
  });
}

/**
 * The writes that this page has made or opened, by key and number. Every read looks at all that waits, and opening hundreds
 * takes long. With a new database, which counts from 1 again, comes a new key.
 */
const opened = new WeakMap<CryptoKey, Map<number, Promise<unknown>>>();

function openedWith({ key }: StoreAccess): Map<number, Promise<unknown>> {
  const known = opened.get(key) ?? new Map<number, Promise<unknown>>();
  opened.set(key, known);
  return known;
}

function openRow(store: StoreAccess, { seq, env }: QueueRecord): Promise<unknown> {
  const known = openedWith(store);
  const write = known.get(seq) ?? openEnvelope(store.key, contextOf.queue(), env);
  known.set(seq, write);
  return write;
}

/** What waited when the device store last could tell. */
let lastKnown: { db: string; key: CryptoKey; rows: WaitingWrite[] } | null = null;

/**
 * What waits, without the writes under way: the same list as long as the same writes wait. While the device store can't tell,
 * it is what waited before: a payment must not leave the sums, or somebody would take it again.
 */
export async function queueList(scope: OfflineScope): Promise<WaitingWrite[]> {
  const { db } = scope;
  const now = await inStore<typeof lastKnown>(scope, null, async (store) => {
    const { key } = store;
    const found = await store.read("queue", (queue) => queue.index("nextAt").getAllKeys(waiting()));
    const seqs = (found as number[]).sort((one, other) => one - other);
    const rows = lastKnown?.key === key ? lastKnown.rows : [];
    const isSame = rows.length === seqs.length && rows.every(({ seq }, place) => seq === seqs[place]);
    return { db, key, rows: isSame ? rows : await openWrites(store, seqs) };
  });
  if (isOver(scope)) lastKnown = null;
  else lastKnown = now ?? lastKnown;
  return lastKnown?.db === db ? lastKnown.rows : [];
}

/** Only those that this page doesn't know yet are read. */
async function openWrites(store: StoreAccess, seqs: number[]): Promise<WaitingWrite[]> {
  const known = openedWith(store);
  const firstNew = seqs.find((seq) => !known.has(seq));
  if (firstNew !== undefined) {
    const newer = IDBKeyRange.lowerBound(firstNew);
    const rows: QueueRecord[] = await store.read("queue", (queue) => queue.getAll(newer));
    for (const row of rows) void openRow(store, row);
  }
  const writes = await Promise.all(seqs.map(async (seq) => ({ seq, write: await known.get(seq) })));
  return writes.filter((row): row is WaitingWrite => Boolean(row.write));
}

/** Null when the device store can't tell. */
export function queueListAll(scope: OfflineScope): Promise<QueueEntry[] | null> {
  return inStore<QueueEntry[] | null>(scope, null, async (store) => {
    const rows: QueueRecord[] = await store.read("queue", (queue) => queue.getAll());
    const known = openedWith(store);
    const seqs = new Set(rows.map(({ seq }) => seq));
    for (const seq of known.keys()) if (!seqs.has(seq)) known.delete(seq);
    const entries = rows.map(async (row) => entryOf(row, await openRow(store, row)));
    return (await Promise.all(entries)).filter((entry) => entry !== null);
  });
}

const waiting = () => IDBKeyRange.upperBound(UNDER_WAY, true);

/** How many wait, without the writes under way. */
export function queueCount(scope: OfflineScope): Promise<number> {
  return inStore(scope, 0, (store) => store.read("queue", (queue) => queue.index("nextAt").count(waiting())));
}

export function queueListUnderWay(
  scope: OfflineScope,
): Promise<Required<Pick<QueueRecord, "seq" | "underWay">>[]> {
  return inStore(scope, [], (store) =>
    store.read("queue", (queue) => queue.index("nextAt").getAll(UNDER_WAY)),
  );
}

/** The write is no longer under way, but waits. */
export function queueLetWait(scope: OfflineScope, seq: number): Promise<void> {
  return inStore(scope, undefined, (store) =>
    store.write(["queue"], async (tx) => {
      const queue = tx.objectStore("queue");
      const row: QueueRecord | undefined = await req(queue.get(seq));
      if (row) queue.put({ ...row, underWay: undefined, nextAt: Date.now() });
    }),
  );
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

/**
 * Deletes entries and stores the small value that must be known from then on, both or neither. False when the device
 * store failed, and the entries may still be there.
 */
export function queueDelete(
  scope: OfflineScope,
  entries: number | number[],
  known?: { k: string; value: unknown },
): Promise<boolean> {
  return inStore(scope, false, async (store) => {
    const note = known && {
      k: known.k,
      env: await sealEnvelope(store.key, contextOf.meta(known), known.value),
    };
    await store.write(["queue"], async (tx) => {
      if (note) tx.objectStore("meta").put(note satisfies MetaRecord);
      for (const seq of [entries].flat()) tx.objectStore("queue").delete(seq);
      await noteIfEmpty(scope, tx);
    });
    return true;
  });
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
      await noteIfEmpty(scope, tx);
      return true;
    });
  });
}

async function noteIfEmpty({ db }: OfflineScope, tx: IDBTransaction): Promise<void> {
  if ((await req(tx.objectStore("queue").count())) > 0) return;
  noteUnsent(db, false);
  // a full device may refuse the change at the very end
  tx.addEventListener("abort", () => noteUnsent(db, true));
}

function entryOf({ seq, attempts, nextAt, underWay }: QueueRecord, content: unknown): QueueEntry | null {
  return content ? { seq, attempts, nextAt, underWay, write: content as QueuedWrite } : null;
}
