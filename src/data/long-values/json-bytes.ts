// Between a value and the bytes of its JSON, sealed or not.

export type Cipher = { key: CryptoKey; algorithm: AesGcmParams };
export type Bytes = Uint8Array<ArrayBuffer>;

export function parseBytes(chunks: Bytes[]): unknown {
  const decoder = new TextDecoder();
  const texts = chunks.map((chunk) => decoder.decode(chunk, { stream: true }));
  return JSON.parse(texts.join("") + decoder.decode());
}

export async function openBytes(sealed: ArrayBuffer | Blob, { key, algorithm }: Cipher): Promise<unknown> {
  const bytes = sealed instanceof Blob ? await sealed.arrayBuffer() : sealed;
  return parseBytes([new Uint8Array(await crypto.subtle.decrypt(algorithm, key, bytes))]);
}

export function sealBytes(value: unknown, { key, algorithm }: Cipher): Promise<ArrayBuffer> {
  return crypto.subtle.encrypt(algorithm, key, new TextEncoder().encode(JSON.stringify(value)));
}
