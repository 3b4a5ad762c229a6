import { req } from "./indexed-db.ts";

/** Deletes the oldest copies until `limit` remain. Those that are always kept neither count nor go. */
export async function evictCache(tx: IDBTransaction, limit: number): Promise<void> {
  const cache = tx.objectStore("cache");
  const [all, kept] = await Promise.all([req(cache.count()), req(cache.index("kept").count())]);
  const surplus = all - kept - limit;
  if (surplus <= 0) return;
  const [oldestFirst, keptIds] = await Promise.all([
    req(cache.index("ts").getAllKeys()),
    req(cache.index("kept").getAllKeys()),
  ]);
  const isKept = new Set(keptIds);
  for (const id of oldestFirst.filter((id) => !isKept.has(id)).slice(0, surplus)) cache.delete(id);
}
