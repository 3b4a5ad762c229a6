// The copies of what was read from the server.
import {
  cacheRecordId,
  isSameEnvelope,
  type OfflineEnvelope,
  openEnvelope,
  sealEnvelope,
} from "./envelope.ts";
import { evictCache } from "./evict-cache.ts";
import { req } from "./indexed-db.ts";
import { PENDING_PREFIX } from "./read-policy.ts";
import type { CacheRecord } from "./schema.ts";
import { type OfflineScope, scopeString } from "./scope.ts";
import { inStore } from "./scoped-store.ts";

const MAX_COPIES = 400;

type Sealed = { k: string; v: unknown };
type Copy = { value: unknown; ts: number };

/** Without the session nobody can work here, and a patient made on this device is nowhere else yet. */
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

export function cachePut(
  scope: OfflineScope,
  group: string,
  key: string,
  value: unknown,
  ts = Date.now(),
): Promise<void> {
  return inStore(scope, undefined, async (store) => {
    const id = await cacheRecordId(scopeString(scope), key);
    const env = await sealEnvelope(store.key, id, { k: key, v: value } satisfies Sealed);
    const row: CacheRecord = { id, g: group, ts, env };
    if (isAlwaysKept(group, key)) row.kept = 1;
    await store.write(["cache"], async (tx) => {
      tx.objectStore("cache").put(row);
      await evictCache(tx, MAX_COPIES);
    });
  });
}

/**
 * Changes the copies of a group whose keys pass the test, and answers how many. They keep their age. A change that
 * throws ends it; what was changed before stays so.
 */
export function cachePatch(
  scope: OfflineScope,
  group: string,
  isMeant: (key: string) => boolean,
  change: (value: unknown) => unknown,
): Promise<number> {
  return inStore(scope, 0, async (store) => {
    let rows: CacheRecord[] = await store.read("cache", (cache) => cache.index("g").getAll(group));
    let count = 0;
    while (rows.length) {
      const changed = await changeCopies(store.key, rows, isMeant, change);
      // What a read has replaced meanwhile is changed in its turn.
      rows = await store.write(["cache"], async (tx) => {
        const cache = tx.objectStore("cache");
        const replaced: CacheRecord[] = [];
        for (const { row, env } of changed) {
          const present: CacheRecord | undefined = await req(cache.get(row.id));
          if (!present) continue;
          if (isSameEnvelope(present.env, row.env)) cache.put({ ...present, env });
          else replaced.push(present);
        }
        count += changed.length - replaced.length;
        return replaced;
      });
    }
    return count;
  });
}

async function changeCopies(
  key: CryptoKey,
  rows: CacheRecord[],
  isMeant: (key: string) => boolean,
  change: (value: unknown) => unknown,
): Promise<{ row: CacheRecord; env: OfflineEnvelope }[]> {
  const changed = [];
  try {
    for (const row of rows) {
      const sealed = (await openEnvelope(key, row.id, row.env)) as Sealed | null;
      if (!sealed || !isMeant(sealed.k)) continue;
      const { k, v } = sealed;
      changed.push({ row, env: await sealEnvelope(key, row.id, { k, v: change(v) } satisfies Sealed) });
    }
  } catch {
    // the rows before it are good
  }
  return changed;
}
