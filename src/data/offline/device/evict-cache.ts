import { req } from "./indexed-db.ts";

/** Deletes the oldest copies until `limit` remain. Copies that are always kept do not count and stay. */
export async function evictCache(tx: IDBTransaction, limit: number): Promise<void> {
  const cache = tx.objectStore("cache");
  const [all, kept] = await Promise.all([req(cache.count()), req(cache.index("kept").count())]);
  const surplus = all - kept - limit;
  if (surplus <= 0) return;
  const now = Date.now();
  const [fromTheFuture, oldestFirst, keptIds] = await Promise.all([
    // dated in the future, because the clock was set back: they would push out every new copy
    req(cache.index("ts").getAllKeys(IDBKeyRange.lowerBound(now, true))),
    req(cache.index("ts").getAllKeys(IDBKeyRange.upperBound(now))),
    req(cache.index("kept").getAllKeys()),
  ]);
  const isKept = new Set(keptIds);
  const leaving = [...fromTheFuture, ...oldestFirst].filter((id) => !isKept.has(id)).slice(0, surplus);
  for (const id of leaving) cache.delete(id);
}
