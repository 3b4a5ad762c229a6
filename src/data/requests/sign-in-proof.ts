// Proof that a sign-in through another provider comes back to the device that began it. The secret stays here
// for the way there and back, which may take the person through another app; only its digest travels.
import { deviceStorage } from "../device-storage.ts";
import { encodeBase64url } from "./base64url.ts";

const KEY = "tvr_sign_in_verifier";

/** Throws when the device keeps nothing: the sign-in could not be finished. */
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
