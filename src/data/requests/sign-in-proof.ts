// Proves that a sign-in through another provider returns to the device that began it. The secret stays on the device
// meanwhile, even while the person is in another app. Only its digest is sent.
import { deviceStorage } from "../device-storage.ts";
import { encodeBase64url } from "./base64url.ts";

const KEY = "tvr_sign_in_verifier";

/** Throws when the device cannot store it, because the sign-in could then not be finished. */
export function newVerifier(): string {
  const verifier = encodeBase64url(crypto.getRandomValues(new Uint8Array(32)));
  localStorage.setItem(KEY, verifier);
  return verifier;
}

export async function codeChallenge(verifier: string): Promise<string> {
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(verifier));
  return encodeBase64url(new Uint8Array(digest));
}

export const readVerifier = (): string | null => deviceStorage.read(KEY);
export const forgetVerifier = (): void => deviceStorage.remove(KEY);
