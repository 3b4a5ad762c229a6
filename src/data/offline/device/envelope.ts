// Every value is stored on the device in an envelope: its JSON, sealed under the scope's key. The context binds the
// envelope to its place, so that it cannot be opened in another one.
import { openValue, sealValue } from "../../long-values/long-values.ts";

/** `ct` is the sealed value: a `Blob` when it is long. */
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

/** Comparing the initialisation vectors is enough, because every sealing has its own. */
export function isSameEnvelope(one: OfflineEnvelope, other: OfflineEnvelope): boolean {
  return String(new Uint8Array(one.iv)) === String(new Uint8Array(other.iv));
}

/** The id of a copy's row: always the same for one key, without revealing the key. */
export async function cacheRecordId(scope: string, cacheKey: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", encoder.encode(`${scope}\0${cacheKey}`));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
