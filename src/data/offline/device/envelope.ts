// Every value lies on the device in an envelope: its JSON, sealed under the scope's key. The context binds it to its
// kind of row, so that one row's envelope opens in no other.

import { openValue, sealValue } from "../../long-values/long-values.ts";

/** What is long is sealed into a file. */
export type OfflineEnvelope = { v: 1; iv: ArrayBuffer; ct: ArrayBuffer | Blob };

const encoder = new TextEncoder();

export async function sealEnvelope(
  key: CryptoKey,
  context: string,
  value: unknown,
): Promise<OfflineEnvelope> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  return { v: 1, iv: iv.buffer, ct: await sealValue(value, { key, algorithm: algorithmOf(iv, context) }) };
}

/** Null when it was sealed under another key or context, or was altered. */
export async function openEnvelope(
  key: CryptoKey,
  context: string,
  envelope: OfflineEnvelope | null | undefined,
): Promise<unknown> {
  if (envelope?.v !== 1) return null;
  try {
    return await openValue(envelope.ct, { key, algorithm: algorithmOf(envelope.iv, context) });
  } catch {
    return null;
  }
}

const algorithmOf = (iv: BufferSource, context: string): AesGcmParams => ({
  name: "AES-GCM",
  iv,
  additionalData: encoder.encode(context),
});

/** No two seals share their initialisation vector. */
export function isSameEnvelope(one: OfflineEnvelope, other: OfflineEnvelope): boolean {
  return String(new Uint8Array(one.iv)) === String(new Uint8Array(other.iv));
}

/** Tells where a value is kept without telling what it is. */
export async function cacheRecordId(scope: string, cacheKey: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", encoder.encode(`${scope}\0${cacheKey}`));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
