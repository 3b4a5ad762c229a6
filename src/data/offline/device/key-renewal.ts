// Moves a scope's database to the scope's present key. The database names the key under which it is written, and every
// transaction checks that name first. So once the new key is named, no tab can store anything under a former one. What
// waits is then sealed anew, and at last the former keys are deleted. If the page is closed before that, the next one
// does the rest. Tabs that do it at the same time don't disturb each other.
import { dropFormerKeys, loadScopeKey, type ScopeKey } from "./device-key.ts";
import { isSameEnvelope, type OfflineEnvelope, openEnvelope, sealEnvelope } from "./envelope.ts";
import { evictCache } from "./evict-cache.ts";
import { read, req, transact } from "./indexed-db.ts";
import { contextOf, KEY_MARK, type KeyMark, STORES, type StoreName } from "./schema.ts";

// biome-ignore lint/suspicious/noExplicitAny: rows of four kinds, of which only the envelope matters here
type Row = any;
type SealedRow = { store: StoreName; row: Row; env: OfflineEnvelope | null };

export async function settleKey(db: IDBDatabase, scope: string): Promise<ScopeKey> {
  for (;;) {
    // In this order: a key is stored before a database names it, so `key` is never older than the named one.
    const named = await read(db, "meta", readKeyMark);
    const key = await loadScopeKey(scope);
    if (named === key.id && !key.former.length) return key;
    if ((await nameKey(db, named, key.id)) && (await sealAnew(db, key))) {
      if (key.former.length) await dropFormerKeys(scope, key.id);
      return key;
    }
  }
}

export async function readKeyMark(tx: IDBTransaction): Promise<string | undefined> {
  return (await req<KeyMark | undefined>(tx.objectStore("meta").get(KEY_MARK)))?.id;
}

/** False when another tab has named one meanwhile. Deletes the copies; while writes wait, the `kept` ones stay. */
function nameKey(db: IDBDatabase, before: string | undefined, id: string): Promise<boolean> {
  return transact(db, STORES, async (tx) => {
    if ((await readKeyMark(tx)) !== before) return false;
    if (before === id) return true;
    const waiting = await Promise.all([
      req(tx.objectStore("queue").count()),
      req(tx.objectStore("attention").count()),
    ]);
    if (waiting.some(Boolean)) await evictCache(tx, 0);
    else tx.objectStore("cache").clear();
    tx.objectStore("meta").put({ k: KEY_MARK, id } satisfies KeyMark);
    return true;
  });
}

/** False when another key was named meanwhile. Deletes rows that no key opens, as they can never be read again. */
async function sealAnew(db: IDBDatabase, key: ScopeKey): Promise<boolean> {
  const old = await readOldRows(db, key);
  return transact(db, STORES, async (tx) => {
    if ((await readKeyMark(tx)) !== key.id) return false;
    for (const { store: name, row, env } of old) {
      const store = tx.objectStore(name);
      const id = row[store.keyPath as string];
      const present: Row = await req(store.get(id));
      if (!present || !isSameEnvelope(present.env, row.env)) continue;
      if (env) store.put({ ...present, env });
      else store.delete(id);
    }
    return true;
  });
}

async function readOldRows(db: IDBDatabase, key: ScopeKey): Promise<SealedRow[]> {
  const all = await read(db, STORES, (tx) =>
    Promise.all(
      STORES.map(async (store) => {
        const source = tx.objectStore(store);
        const rows: Row[] = await req((store === "cache" ? source.index("kept") : source).getAll());
        return rows.filter((row) => row.env).map((row) => ({ store, row }));
      }),
    ),
  );
  const old: SealedRow[] = [];
  for (const { store, row } of all.flat()) {
    const context = contextOf[store](row);
    if ((await openEnvelope(key.key, context, row.env)) !== null) continue;
    old.push({ store, row, env: await sealUnder(key, context, row.env) });
  }
  return old;
}

async function sealUnder(
  { key, former }: ScopeKey,
  context: string,
  env: OfflineEnvelope,
): Promise<OfflineEnvelope | null> {
  for (const old of former) {
    const value = await openEnvelope(old, context, env);
    if (value !== null) return sealEnvelope(key, context, value);
  }
  return null;
}
