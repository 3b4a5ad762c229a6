// Turns values into the bytes of their JSON, sealed or not, and back.

export type Cipher = { key: CryptoKey; algorithm: AesGcmParams };

export const parseBytes = (bytes: ArrayBuffer): unknown => JSON.parse(new TextDecoder().decode(bytes));

export async function openBytes(sealed: ArrayBuffer | Blob, { key, algorithm }: Cipher): Promise<unknown> {
  const bytes = sealed instanceof Blob ? await sealed.arrayBuffer() : sealed;
  return parseBytes(await crypto.subtle.decrypt(algorithm, key, bytes));
}

export function sealBytes(value: unknown, { key, algorithm }: Cipher): Promise<ArrayBuffer> {
  return crypto.subtle.encrypt(algorithm, key, new TextEncoder().encode(JSON.stringify(value)));
}
