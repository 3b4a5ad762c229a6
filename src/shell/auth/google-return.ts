// Finishes a Google sign-in when the person comes back. In a browser Google leads to the page `/auth/callback`, in the
// installed apps to an address with the phone app's own scheme.
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { signInPath } from "../../data/requests/sign-in-path.ts";
import { PHONE_APP_ID } from "../../data/settings.ts";
import { closeExternalBrowser } from "../bridges/phone-shell.ts";
import type { ShellRouter } from "../routes/router.ts";
import { destinationOf, openDestination, safeNextPath } from "./destinations.ts";
import { stepUpRequiredFor } from "./second-factor.ts";
import { failureOf, type SignInFailure } from "./sign-in-failure.ts";

export const GOOGLE_NATIVE_REDIRECT = `${PHONE_APP_ID}://auth/callback`;

/** Keeps the path to open after the sign-in while the person is at Google. */
export const GOOGLE_NEXT_COOKIE = "sb_google_next";
const NEXT_PATH_LIVES_SECONDS = 600;

/** Call it when a sign-in leaves for Google. Null forgets the path of an earlier attempt. */
export function keepNextPath(path: string | null): void {
  const options = { path: "/", maxAge: path ? NEXT_PATH_LIVES_SECONDS : 0, sameSite: "lax" } as const;
  documentCookies.setAll([{ name: GOOGLE_NEXT_COOKIE, value: path ?? "", options }]);
}

export function isGoogleNativeReturn(address: string): boolean {
  // Compared as text, because older web views can't parse an address with a custom scheme. Its case doesn't matter.
  return address.replace(/[?#].*$/s, "").toLowerCase() === GOOGLE_NATIVE_REDIRECT.toLowerCase();
}

/** A sign-in has left for the outside browser and has not come back. */
let pending = false;
let abandonedCheck: ReturnType<typeof setTimeout> | undefined;
export const isGooglePending = () => pending;
export function markGooglePending(flag: boolean): void {
  pending = flag;
  clearTimeout(abandonedCheck); // it was set for an earlier attempt
}

type FailureListener = (failure: SignInFailure) => void;

let failureListener: FailureListener | null = null;
export function setGoogleNativeFailureListener(listener: FailureListener | null): void {
  failureListener = listener;
}
export function signalGoogleNativeFailure(failure: SignInFailure): void {
  failureListener?.(failure);
}

const RETURN_GRACE_MS = 2500;

/** Call it when the person is back in the app. If Google's answer does not arrive now, they gave the sign-in up. */
export function expectGoogleReturn(): void {
  if (!pending) return;
  clearTimeout(abandonedCheck);
  abandonedCheck = setTimeout(() => {
    markGooglePending(false);
    signalGoogleNativeFailure("refused");
  }, RETURN_GRACE_MS);
}

/** The return address being handled. A phone may deliver it twice, and its code works only once. */
let finishing: string | undefined;

export async function handleGoogleNativeReturn(
  { url }: { url?: string },
  router: ShellRouter,
): Promise<void> {
  if (!url || url === finishing || !isGoogleNativeReturn(url)) return;
  finishing = url;
  markGooglePending(false);
  closeExternalBrowser();
  const query = url.replace(/#.*$/s, "").split("?").slice(1).join("?");
  const { destination, failure } = await finishGoogleReturn(new URLSearchParams(query));
  finishing = undefined;
  if (failure) signalGoogleNativeFailure(failure);
  else openDestination(router, destination);
}

/**
 * After a failure the destination is the sign-in page, which still knows where the person was going. Turning back at
 * Google counts as "refused".
 */
export type GoogleReturn = { destination: string; failure?: SignInFailure };

/** Turns the query of a return address into a session, and says which page to open then. */
export async function finishGoogleReturn(query: URLSearchParams): Promise<GoogleReturn> {
  const next = safeNextPath(takeNextPath());
  const code = query.get("code");
  if (!code) return { destination: signInPath(null, next), failure: "refused" };
  const { data: session, error } = await getBackendClient().exchangeCode(code);
  if (error) return { destination: signInPath(null, next), failure: failureOf(error) };
  const needsCode = stepUpRequiredFor(session.user, session.access_token);
  return { destination: needsCode ? signInPath("mfa-required", next) : await destinationOf(next) };
}

function takeNextPath(): string | null {
  const next = documentCookies.getAll().find(({ name }) => name === GOOGLE_NEXT_COOKIE);
  if (!next) return null;
  keepNextPath(null);
  return next.value;
}
