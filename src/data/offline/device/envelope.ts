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

/** The initialisation vector names an envelope, because every sealing has its own. */
export const nameOfEnvelope = ({ iv }: OfflineEnvelope): string => String(new Uint8Array(iv));

export const isSameEnvelope = (one: OfflineEnvelope, other: OfflineEnvelope): boolean =>
  nameOfEnvelope(one) === nameOfEnvelope(other);

/** The id of a copy's row: always the same for one key, without revealing the key. */
export async function cacheRecordId(scope: string, cacheKey: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", encoder.encode(`${scope}\0${cacheKey}`));
  return Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
