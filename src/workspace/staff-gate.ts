// Who may see a staff page, and as whom: a session, its second factor when the account has one, and a seat at a
// clinic. A service that is out of reach refuses nobody: what it said last holds, and this device's copy says who
// works here.
import { deviceStore } from "../data/offline/device-store.ts";
import { isOfflineReadFailure } from "../data/offline/reads/read-signals.ts";
import type { StaffSession } from "../data/records/session.ts";
import { documentCookies } from "../data/requests/cookie-store.ts";
import { readHeldSession } from "../data/requests/held-session.ts";
import { getBackendClient } from "../data/requests/hosted-client.ts";
import { statusOf } from "../data/requests/request-errors.ts";
import { isAuthRetryableFetchError } from "../data/requests/session-hooks.ts";
import { withinTime } from "../data/requests/within-time.ts";
import { getClinicData } from "../data/sources/clinic-data.ts";
import { setDeviceStore } from "../shell/auth/device-store.ts";
import { stepUpRequiredFor } from "../shell/auth/second-factor.ts";

const LIMIT_MS = 15_000;
const tooLong = () => new DOMException("", "TimeoutError");

export type GateOutcome =
  | { kind: "open"; session: StaffSession }
  /** The person has to sign in, or to sign in differently. */
  | { kind: "leave"; to: string }
  | { kind: "unreached" }
  | { kind: "failed" };

// Behind this gate the clinic's data comes onto the device, and a sign-out has to take it off again.
setDeviceStore(deviceStore);

/** The account whose session this browser holds now. */
export const signedInPerson = () => readHeldSession(documentCookies)?.user.id;

export async function passStaffGate(): Promise<GateOutcome> {
  const backend = getBackendClient();
  const renewed = await backend.readSession();
  const isUnreached = isAuthRetryableFetchError(renewed.error);
  const held = isUnreached ? readHeldSession(documentCookies) : renewed.data;
  if (!held) return isUnreached ? { kind: "unreached" } : { kind: "leave", to: "/login" };
  // the service confirms that the account still exists, and knows its factors
  const account = isUnreached ? null : await backend.readUser();
  const user = !account || isAuthRetryableFetchError(account.error) ? held.user : account.data;
  if (!user) return { kind: "leave", to: "/login" };
  if (stepUpRequiredFor(user, held.access_token)) return { kind: "leave", to: "/login?reason=mfa-required" };
  try {
    return { kind: "open", session: await withinTime(getClinicData().getSession(), LIMIT_MS, tooLong) };
  } catch (error) {
    if (statusOf(error) === 403) return { kind: "leave", to: "/login?reason=no-access" };
    const tookTooLong = error instanceof DOMException && error.name === "TimeoutError";
    return { kind: tookTooLong || isOfflineReadFailure(error) ? "unreached" : "failed" };
  }
}
