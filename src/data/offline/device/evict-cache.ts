import { req } from "./indexed-db.ts";

/** Deletes the oldest copies until `limit` remain. Those that are always kept neither count nor go. */
export async function evictCache(tx: IDBTransaction, limit: number): Promise<void> {
  const cache = tx.objectStore("cache");
  const [all, kept] = await Promise.all([req(cache.count()), req(cache.index("kept").count())]);
  const surplus = all - kept - limit;
  if (surplus <= 0) return;
  const now = Date.now();
  const [fromTheFuture, oldestFirst, keptIds] = await Promise.all([
    // the clock was set back: these would push out every copy that comes
    req(cache.index("ts").getAllKeys(IDBKeyRange.lowerBound(now, true))),
    req(cache.index("ts").getAllKeys(IDBKeyRange.upperBound(now))),
    req(cache.index("kept").getAllKeys()),
  ]);
  const isKept = new Set(keptIds);
  const leaving = [...fromTheFuture, ...oldestFirst].filter((id) => !isKept.has(id)).slice(0, surplus);
  for (const id of leaving) cache.delete(id);
}
