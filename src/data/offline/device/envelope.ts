// Every value lies on the device in an envelope: its JSON, sealed under the scope's key. The context binds it to its
// kind of row, so that one row's envelope opens in no other.

import { longJson } from "./long-json.ts";

export type OfflineEnvelope = { v: 1; iv: ArrayBuffer; ct: ArrayBuffer };

const encoder = new TextEncoder();
const decoder = new TextDecoder();

export async function sealEnvelope(
  key: CryptoKey,
  context: string,
  value: unknown,
): Promise<OfflineEnvelope> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const ct = await crypto.subtle.encrypt(
    { name: "AES-GCM", iv, additionalData: encoder.encode(context) },
    key,
    await longJson(value),
  );
  return { v: 1, iv: iv.buffer, ct };
}

/** Null when it was sealed under another key or context, or was altered. */
export async function openEnvelope(
  key: CryptoKey,
  context: string,
  envelope: OfflineEnvelope | null | undefined,
): Promise<unknown> {
  if (envelope?.v !== 1) return null;
  try {
    const { iv, ct } = envelope;
    const algorithm = { name: "AES-GCM", iv, additionalData: encoder.encode(context) };
    return JSON.parse(decoder.decode(await crypto.subtle.decrypt(algorithm, key, ct)));
  } catch {
    return null;
  }
}

/** No two seals share their initialisation vector. */
export function isSameEnvelope(one: OfflineEnvelope, other: OfflineEnvelope): boolean {
  return String(new Uint8Array(one.iv)) === String(new Uint8Array(other.iv));
}

/** Tells where a value is kept without telling what it is. */
export async function cacheRecordId(scope: string, cacheKey: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", encoder.encode(`${scope}\0${cacheKey}`));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
