// Makes new rows for the queue and for the attention list.
import type { Attention, QueuedWrite } from "../queued-write.ts";
import { sealEnvelope } from "./envelope.ts";
import { type AttentionRecord, contextOf, type QueueRecord } from "./schema.ts";

/** It is due now. The database gives it its number. */
export async function newQueueRow(key: CryptoKey, write: QueuedWrite): Promise<Omit<QueueRecord, "seq">> {
  return { nextAt: Date.now(), attempts: 0, env: await sealEnvelope(key, contextOf.queue(), write) };
}

export async function newAttentionRow(key: CryptoKey, entry: Attention): Promise<AttentionRecord> {
  const ts = Date.now();
  const id = `${ts}-${Math.random().toString(36).slice(2, 10)}`;
  return { id, ts, env: await sealEnvelope(key, contextOf.attention({ id }), entry) };
}
