// The copies of what was read from the server. They hold only what the clinic has; what waits is laid over them when they are
// read (`../reads/waiting-here.ts`).
import { noteOrigin, type Origin, originOf } from "../../requests/held-answers.ts";
import { signedInPerson } from "../../requests/held-session.ts";
import { PENDING_PREFIX } from "../read-policy.ts";
import { accepts, type KeyMatcher } from "../reads/revalidation.ts";
import { type OfflineScope, scopeString } from "../scope.ts";
import {
  cacheRecordId,
  isSameEnvelope,
  nameOfEnvelope,
  type OfflineEnvelope,
  openEnvelope,
  sealEnvelope,
} from "./envelope.ts";
import { evictCache } from "./evict-cache.ts";
import { req } from "./indexed-db.ts";
import type { CacheRecord } from "./schema.ts";
import { inStore, type StoreAccess } from "./scoped-store.ts";
import { watchAbsence } from "./store-tasks.ts";

const MAX_COPIES = 400;

/** `from`: only of an answer as it came. A write that changes the copy leaves it out. */
type Sealed = { k: string; v: unknown; from?: Origin | undefined };
type Copy = { value: unknown; ts: number };

/**
 * Without the session nobody can work here. Earlier versions also kept the file of a patient who was added here, who may exist
 * nowhere else yet.
 */
const isAlwaysKept = (group: string, key: string) =>
  group === "getSession" || key.includes(`|${PENDING_PREFIX}`);

/**
 * The answers that this page has opened or sealed last, by the id of their row, as long as a screen shows them. Opening and
 * sealing a long list takes a while, and the same one is read again and again.
 */
const inHand = new Map<string, { envelope: string; key: string; value: WeakRef<object> }>();

function takeInHand(id: string, env: OfflineEnvelope, { k: key, v }: Sealed): void {
  inHand.set(id, { envelope: nameOfEnvelope(env), key, value: new WeakRef(v as object) });
}

async function openCopy(key: CryptoKey, row: CacheRecord): Promise<Sealed | null> {
  const env = clinicsOwn(row);
  const held = inHand.get(row.id);
  const value = held?.envelope === nameOfEnvelope(env) ? held.value.deref() : undefined;
  if (held && value) return { k: held.key, v: value };
  const sealed = (await openEnvelope(key, row.id, env)) as Sealed | null;
  if (sealed?.from) {
    noteOrigin(sealed.v, sealed.from);
    takeInHand(row.id, env, sealed);
  }
  return sealed;
}

/** When the device has this very answer already, only its age changes. Otherwise false. */
async function renewCopy({ write }: StoreAccess, id: string, value: unknown, ts: number): Promise<boolean> {
  const held = inHand.get(id);
  if (!held || held.value.deref() !== value) return false;
  return write(["cache"], async (tx) => {
    const cache = tx.objectStore("cache");
    const present: CacheRecord | undefined = await req(cache.get(id));
    if (!present || nameOfEnvelope(clinicsOwn(present)) !== held.envelope) return false;
    cache.put({ ...present, ts });
    return true;
  });
}

/** Earlier versions changed the copies as soon as a write waited, and kept what the clinic had beside that. */
const clinicsOwn = ({ before, env }: CacheRecord): OfflineEnvelope => before ?? env;

/**
 * For telling which of two copies is newer. A time in the future is from before the device's clock was set back, so that copy
 * is older than all others.
 */
const orderOf = (ts: number): number => (ts > Date.now() ? ts - Number.MAX_SAFE_INTEGER : ts);

/** Null also when the copy is not newer than `after`. */
export function cacheGet(
  scope: OfflineScope,
  group: string,
  key: string,
  after = Number.NEGATIVE_INFINITY,
): Promise<Copy | null> {
  return inStore<Copy | null>(scope, null, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    const row: CacheRecord | undefined = await store.read("cache", (cache) => cache.get(id));
    if (row?.g !== group || orderOf(row.ts) <= orderOf(after)) return null;
    const sealed = await openCopy(store.key, row);
    return sealed?.k === key ? { value: sealed.v, ts: row.ts } : null;
  });
}

/** All copies of a group, with their keys. */
export function cacheList(scope: OfflineScope, group: string): Promise<(Copy & { key: string })[]> {
  return inStore(scope, [], async (store) => {
    const rows: CacheRecord[] = await store.read("cache", (cache) => cache.index("g").getAll(group));
    const copies = rows.map(async (row) => {
      const sealed = await openCopy(store.key, row);
      return sealed && { key: sealed.k, value: sealed.v, ts: row.ts };
    });
    return (await Promise.all(copies)).filter((copy) => copy !== null);
  });
}

/** Opens the copies of a group, the newest first, until `take` answers that it has enough: long lists take a while. */
export function cacheSearch(
  scope: OfflineScope,
  group: string,
  take: (copy: Copy & { key: string }) => boolean,
): Promise<void> {
  return inStore(scope, undefined, async (store) => {
    const rows: CacheRecord[] = await store.read("cache", (cache) => cache.index("g").getAll(group));
    for (const row of rows.sort((one, other) => orderOf(other.ts) - orderOf(one.ts))) {
      const sealed = await openCopy(store.key, row);
      if (sealed && take({ key: sealed.k, value: sealed.v, ts: row.ts })) return;
    }
  });
}

/** Whether the clinic has answered a write that changed the copy after this read had begun. */
const isOvertaken = ({ ts }: CacheRecord, { changedAt = 0 }: Partial<CacheRecord> = {}): boolean =>
  // a time in the future is from before the device's clock was set back
  changedAt > ts && changedAt <= Date.now();

export function cachePut(
  scope: OfflineScope,
  group: string,
  key: string,
  value: unknown,
  ts = Date.now(),
): Promise<void> {
  const { isTooLate } = watchAbsence();
  return inStore(scope, undefined, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    if (await renewCopy(store, id, value, ts)) return;
    const sealed: Sealed = { k: key, v: value, from: originOf(value) };
    const env = await sealEnvelope(store.key, id, sealed);
    if (sealed.from) takeInHand(id, env, sealed);
    const row: CacheRecord = { id, g: group, ts, env };
    if (isAlwaysKept(group, key)) row.kept = 1;
    await store.write(["cache"], async (tx) => {
      const cache = tx.objectStore("cache");
      const present: CacheRecord | undefined = await req(cache.get(id));
      // The session may have ended meanwhile, and its copies are gone.
      if (isOvertaken(row, present) || isTooLate() || !signedInPerson()) return;
      // An even slower answer may still come that is from before the last write.
      cache.put(present?.changedAt ? { ...row, changedAt: present.changedAt } : row);
      await evictCache(tx, MAX_COPIES);
    });
  });
}

/** Returns the new value, or the same one to leave the copy alone. `ts`: when the read of this copy began. */
type Change = (value: unknown, key: string, ts: number) => unknown;

/**
 * For what the clinic has changed, at the time `changedAt`. Changes the copies of a group whose keys `meant` accepts, and
 * returns how many. They keep their age. When `change` throws, the copies before that one stay changed.
 */
export function cachePatch(
  scope: OfflineScope,
  group: string,
  meant: KeyMatcher,
  change: Change,
  changedAt = Date.now(),
): Promise<number> {
  return inStore(scope, 0, async (store) => {
    const id = typeof meant === "string" ? await cacheRecordId(scopeString(scope), meant) : null;
    let rows: CacheRecord[] = await store.read("cache", (cache) =>
      id ? cache.getAll(id) : cache.index("g").getAll(group),
    );
    let count = 0;
    while (rows.length) {
      const changed = await changeCopies(store.key, rows, meant, change);
      // A copy that a read has replaced or renewed meanwhile is changed once more.
      rows = await store.write(["cache"], async (tx) => {
        const cache = tx.objectStore("cache");
        const replaced: CacheRecord[] = [];
        for (const { row, env } of changed) {
          const present: CacheRecord | undefined = await req(cache.get(row.id));
          if (!present) continue;
          const { before: _before, ...others } = present;
          const isAsRead = isSameEnvelope(clinicsOwn(present), clinicsOwn(row)) && present.ts === row.ts;
          if (!isAsRead) replaced.push(present);
          else if (env !== clinicsOwn(row)) cache.put({ ...others, env, changedAt });
        }
        return replaced;
      });
      count += changed.length - rows.length;
    }
    return count;
  });
}

/** Deletes the copies, except those that are always kept. False when it can't. */
export function cacheForget(scope: OfflineScope): Promise<boolean> {
  return inStore(scope, false, (store) =>
    store.write(["cache"], async (tx) => {
      const cache = tx.objectStore("cache");
      const rows: CacheRecord[] = await req(cache.getAll());
      for (const { id, kept } of rows) if (!kept) cache.delete(id);
      return true;
    }),
  );
}

async function changeCopies(
  key: CryptoKey,
  rows: CacheRecord[],
  meant: KeyMatcher,
  change: Change,
): Promise<{ row: CacheRecord; env: OfflineEnvelope }[]> {
  const changed = [];
  try {
    for (const row of rows) {
      const known = clinicsOwn(row);
      const sealed = await openCopy(key, row);
      if (!sealed || !accepts(meant, sealed.k)) continue;
      const { k, v } = sealed;
      const value = change(v, k, row.ts);
      const next = { k, v: value } satisfies Sealed;
      changed.push({ row, env: value === v ? known : await sealEnvelope(key, row.id, next) });
    }
  } catch {
    // `change` failed: the rows before this one count
  }
  return changed;
}
