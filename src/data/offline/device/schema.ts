// The four stores of a scope's database. Everything is sealed but the fields by which rows are found and ordered.
import type { OfflineEnvelope } from "./envelope.ts";

export const STORES = ["cache", "queue", "attention", "meta"] as const;
export type StoreName = (typeof STORES)[number];

export type CacheRecord = {
  /** `cacheRecordId` of scope and cache key. */
  id: string;
  /** Group: a read's method name, or a group of the read policy. */
  g: string;
  /** When the read that gave the value began. */
  ts: number;
  env: OfflineEnvelope;
  /** Of earlier versions: what the clinic had, when `env` also shows writes that waited. */
  before?: OfflineEnvelope;
  /** When a write that the clinic has answered last changed the copy. An older read does not replace it. */
  changedAt?: number;
  /** Never evicted. */
  kept?: 1;
};
export type QueueRecord = {
  seq: number;
  /** When it may be sent. `UNDER_WAY` as long as the screen that made it waits for the clinic's own answer. */
  nextAt: number;
  attempts: number;
  env: OfflineEnvelope;
  /** Of a write under way: the name of the lock that its page holds. */
  underWay?: string;
};
export type AttentionRecord = { id: string; ts: number; env: OfflineEnvelope };
export type MetaRecord = { k: string; env: OfflineEnvelope };

/** Later than any time, so that the index tells what waits from what is under way. */
export const UNDER_WAY = Number.POSITIVE_INFINITY;

/** The row of "meta" that names the key under which the database is written. It has no envelope. */
export const KEY_MARK = "sealed-under";
export type KeyMark = { k: typeof KEY_MARK; id: string };

/** What a row's envelope is bound to. */
export const contextOf = {
  cache: ({ id }: Pick<CacheRecord, "id">) => id,
  queue: () => "queue",
  attention: ({ id }: Pick<AttentionRecord, "id">) => id,
  meta: ({ k }: Pick<MetaRecord, "k">) => `meta:${k}`,
};

export function upgradeOfflineStore(db: IDBDatabase, oldVersion: number): void {
  if (oldVersion >= 1) return;
  const cache = db.createObjectStore("cache", { keyPath: "id" });
  for (const field of ["g", "ts", "kept"]) cache.createIndex(field, field);
  db.createObjectStore("queue", { keyPath: "seq", autoIncrement: true }).createIndex("nextAt", "nextAt");
  db.createObjectStore("attention", { keyPath: "id" }).createIndex("ts", "ts");
  db.createObjectStore("meta", { keyPath: "k" });
}
