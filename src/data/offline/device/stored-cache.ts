// The copies of what was read from the server.
import { PENDING_PREFIX } from "../read-policy.ts";
import { accepts, type KeyMatcher } from "../reads/revalidation.ts";
import { type OfflineScope, scopeString } from "../scope.ts";
import {
  cacheRecordId,
  isSameEnvelope,
  type OfflineEnvelope,
  openEnvelope,
  sealEnvelope,
} from "./envelope.ts";
import { evictCache } from "./evict-cache.ts";
import { req } from "./indexed-db.ts";
import type { CacheRecord } from "./schema.ts";
import { inStore } from "./scoped-store.ts";

const MAX_COPIES = 400;

type Sealed = { k: string; v: unknown };
type Copy = { value: unknown; ts: number };

/** Without the session nobody can work here, and a patient who was added here may exist nowhere else yet. */
const isAlwaysKept = (group: string, key: string) =>
  group === "getSession" || key.includes(`|${PENDING_PREFIX}`);

export function cacheGet(scope: OfflineScope, group: string, key: string): Promise<Copy | null> {
  return inStore<Copy | null>(scope, null, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    const row: CacheRecord | undefined = await store.read("cache", (cache) => cache.get(id));
    if (row?.g !== group) return null;
    const sealed = (await openEnvelope(store.key, id, row.env)) as Sealed | null;
    return sealed?.k === key ? { value: sealed.v, ts: row.ts } : null;
  });
}

/** All copies of a group, with their keys. */
export function cacheList(scope: OfflineScope, group: string): Promise<(Copy & { key: string })[]> {
  return inStore(scope, [], async (store) => {
    const rows: CacheRecord[] = await store.read("cache", (cache) => cache.index("g").getAll(group));
    const copies = rows.map(async ({ id, env, ts }) => {
      const sealed = (await openEnvelope(store.key, id, env)) as Sealed | null;
      return sealed && { key: sealed.k, value: sealed.v, ts };
    });
    return (await Promise.all(copies)).filter((copy) => copy !== null);
  });
}

/** A copy that was changed on this device, with what it was before; null for any other. */
export function cacheGetChanged(
  scope: OfflineScope,
  group: string,
  key: string,
): Promise<{ before: unknown; value: unknown } | null> {
  return inStore<{ before: unknown; value: unknown } | null>(scope, null, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    const row: CacheRecord | undefined = await store.read("cache", (cache) => cache.get(id));
    if (row?.g !== group || !row.before) return null;
    const [before, sealed] = (await Promise.all(
      [row.before, row.env].map((env) => openEnvelope(store.key, id, env)),
    )) as (Sealed | null | undefined)[];
    return before && sealed?.k === key ? { before: before.v, value: sealed.v } : null;
  });
}

/** Whether the clinic has answered a write that changed the copy after this read had begun. */
const isOvertaken = ({ ts }: CacheRecord, { changedAt = 0 }: Partial<CacheRecord> = {}): boolean =>
  // a time in the future is from before the device's clock was set back
  changedAt > ts && changedAt <= Date.now();

/** `before`: the server's answer, when `value` also shows writes that wait. */
export function cachePut(
  scope: OfflineScope,
  group: string,
  key: string,
  value: unknown,
  ts = Date.now(),
  before = value,
): Promise<void> {
  return inStore(scope, undefined, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    const env = await sealEnvelope(store.key, id, { k: key, v: value } satisfies Sealed);
    const row: CacheRecord = { id, g: group, ts, env };
    if (before !== value)
      row.before = await sealEnvelope(store.key, id, { k: key, v: before } satisfies Sealed);
    if (isAlwaysKept(group, key)) row.kept = 1;
    await store.write(["cache"], async (tx) => {
      const cache = tx.objectStore("cache");
      if (isOvertaken(row, await req(cache.get(id)))) return;
      cache.put(row);
      await evictCache(tx, MAX_COPIES);
    });
  });
}

/**
 * Changes the copies of a group whose keys `meant` accepts, and returns how many. They keep their age. `change` returns
 * the new value, or the same one to leave the copy alone. When it throws, the copies before that one stay changed.
 * `isAnswered`: the server has confirmed the change, so the copy still counts as its answer.
 */
export function cachePatch(
  scope: OfflineScope,
  group: string,
  meant: KeyMatcher,
  change: (value: unknown) => unknown,
  isAnswered = false,
): Promise<number> {
  const answer = isAnswered ? { changedAt: Date.now() } : {};
  return inStore(scope, 0, async (store) => {
    const id = typeof meant === "string" ? await cacheRecordId(scopeString(scope), meant) : null;
    let rows: CacheRecord[] = await store.read("cache", (cache) =>
      id ? cache.getAll(id) : cache.index("g").getAll(group),
    );
    let count = 0;
    while (rows.length) {
      const changed = await changeCopies(store.key, rows, meant, change);
      // A copy that a read has replaced meanwhile is changed once more.
      rows = await store.write(["cache"], async (tx) => {
        const cache = tx.objectStore("cache");
        const replaced: CacheRecord[] = [];
        for (const { row, env } of changed) {
          const present: CacheRecord | undefined = await req(cache.get(row.id));
          if (!present) continue;
          if (!isSameEnvelope(present.env, row.env)) replaced.push(present);
          else if (env !== row.env) {
            const before = present.before ?? (isAnswered ? undefined : present.env);
            cache.put({ ...present, env, before, ...answer });
          }
        }
        count += changed.length - replaced.length;
        return replaced;
      });
    }
    return count;
  });
}

/** Once nothing waits any more, the server knows whatever was changed here. The copies then count as its answers. */
export function cacheSettle(scope: OfflineScope): Promise<void> {
  return inStore(scope, undefined, (store) =>
    store.write(["queue", "cache"], async (tx) => {
      if ((await req(tx.objectStore("queue").count())) > 0) return;
      const cache = tx.objectStore("cache");
      const rows: CacheRecord[] = await req(cache.getAll());
      for (const { before, ...row } of rows) if (before) cache.put(row);
    }),
  );
}

/** Deletes the copies, except those that are always kept or that show writes which still wait. False when it can't. */
export function cacheForget(scope: OfflineScope): Promise<boolean> {
  return inStore(scope, false, (store) =>
    store.write(["cache"], async (tx) => {
      const cache = tx.objectStore("cache");
      const rows: CacheRecord[] = await req(cache.getAll());
      for (const { id, kept, before } of rows) if (!kept && !before) cache.delete(id);
      return true;
    }),
  );
}

async function changeCopies(
  key: CryptoKey,
  rows: CacheRecord[],
  meant: KeyMatcher,
  change: (value: unknown) => unknown,
): Promise<{ row: CacheRecord; env: OfflineEnvelope }[]> {
  const changed = [];
  try {
    for (const row of rows) {
      const sealed = (await openEnvelope(key, row.id, row.env)) as Sealed | null;
      if (!sealed || !accepts(meant, sealed.k)) continue;
      const { k, v } = sealed;
      const value = change(v);
      const next = { k, v: value } satisfies Sealed;
      changed.push({ row, env: value === v ? row.env : await sealEnvelope(key, row.id, next) });
    }
  } catch {
    // `change` failed: the rows before this one count
  }
  return changed;
}
