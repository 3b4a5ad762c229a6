// Who may see a staff page: a session, its second factor when the account has one, and a seat at a clinic. A service
// that is out of reach refuses nobody: what it said last holds.
import { deviceStore } from "../../data/offline/device-store.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession } from "../../data/requests/held-session.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { isAuthRetryableFetchError } from "../../data/requests/session-hooks.ts";
import { setDeviceStore } from "../../shell/auth/device-store.ts";
import { stepUpRequiredFor } from "../../shell/auth/second-factor.ts";

export type GateOutcome =
  | { state: "enter" | "enter-undetermined" }
  /** The person has to sign in, or to sign in differently. */
  | { state: "leaving"; to: string };

// Behind this gate the clinic's data comes onto the device, and a sign-out has to take it off again.
setDeviceStore(deviceStore);

/** The account whose session this browser holds now. */
export const signedInPerson = () => readHeldSession(documentCookies)?.user.id;

export async function passStaffGate(): Promise<GateOutcome> {
  const backend = getBackendClient();
  const renewed = await backend.readSession();
  const isUnreached = isAuthRetryableFetchError(renewed.error);
  const held = isUnreached ? readHeldSession(documentCookies) : renewed.data;
  if (!held) return isUnreached ? { state: "enter-undetermined" } : { state: "leaving", to: "/login" };
  // the service confirms that the account still exists, and knows its factors
  const account = isUnreached ? null : await backend.readUser();
  const user = !account || isAuthRetryableFetchError(account.error) ? held.user : account.data;
  if (!user) return { state: "leaving", to: "/login" };
  if (stepUpRequiredFor(user, held.access_token)) {
    return { state: "leaving", to: "/login?reason=mfa-required" };
  }
  return { state: isUnreached ? "enter-undetermined" : "enter" };
}
