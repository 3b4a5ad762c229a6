// Base64url without padding: cursors, session cookies, access tokens, keys and sign-in proofs all use it.

export function encodeBase64url(content: string | Uint8Array): string {
  const bytes = typeof content === "string" ? new TextEncoder().encode(content) : content;
  const binary = Array.from(bytes, (byte) => String.fromCharCode(byte)).join("");
  return btoa(binary).replaceAll("+", "-").replaceAll("/", "_").replaceAll("=", "");
}

/** Throws when the text is not base64url. */
export function bytesOfBase64url(encoded: string): Uint8Array<ArrayBuffer> {
  const binary = atob(encoded.replaceAll("-", "+").replaceAll("_", "/"));
  return Uint8Array.from(binary, (char) => char.charCodeAt(0));
}

/** The text that was encoded. Throws when the bytes are not UTF-8. */
export const decodeBase64url = (encoded: string): string =>
  new TextDecoder("utf-8", { fatal: true }).decode(bytesOfBase64url(encoded));
