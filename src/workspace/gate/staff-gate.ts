// Who may see a staff page: a session, its second factor when the account has one, and a place among the staff. A
// service that is out of reach or in trouble refuses nobody: what it said last holds.
import { deviceStore } from "../../data/offline/device-store.ts";
import { documentCookies } from "../../data/requests/cookie-store.ts";
import { readHeldSession } from "../../data/requests/held-session.ts";
import { getBackendClient, type HostedFailure } from "../../data/requests/hosted-client.ts";
import { isRetryable } from "../../data/requests/request-errors.ts";
import { setDeviceStore } from "../../shell/auth/device-store.ts";
import { stepUpRequiredFor } from "../../shell/auth/second-factor.ts";

export type GateOutcome =
  /** "enter-undetermined": not everything could be asked. */
  | { state: "enter" | "enter-undetermined" }
  /** `freshPage`: the page there has to load anew, and be checked anew. */
  | { state: "leaving"; to: string; freshPage?: true };

const toSignIn = (reason?: "mfa-required" | "no-access"): GateOutcome => ({
  state: "leaving",
  to: reason ? `/login?reason=${reason}` : "/login",
});

// Behind this gate the clinic's data comes onto the device, and a sign-out has to take it off again.
setDeviceStore(deviceStore);

/** The account whose session this browser holds now. */
export const signedInPerson = () => readHeldSession(documentCookies)?.user.id;

export async function passStaffGate(): Promise<GateOutcome> {
  const person = signedInPerson();
  const outcome = await check();
  // With another tab somebody else may have signed in meanwhile: what was found out is not about him.
  return signedInPerson() === person ? outcome : passStaffGate();
}

async function check(): Promise<GateOutcome> {
  const backend = getBackendClient();
  const account = await backend.readUser();
  const isUnanswered = account.error !== null && !isRefusal(account.error);
  const held = readHeldSession(documentCookies);
  const user = isUnanswered ? held?.user : account.data;
  if (!user) return toSignIn();
  // before anything else: nobody gets past his second factor by cutting the network
  if (stepUpRequiredFor(user, held?.access_token ?? null)) return toSignIn("mfa-required");
  if (isUnanswered) return { state: "enter-undetermined" };

  const profile = await backend.readStaffProfile(user.id);
  if (profile.error)
    return isRefusal(profile.error) ? toSignIn("no-access") : { state: "enter-undetermined" };
  if (profile.data) return { state: "enter" };
  // An operator whose visit to a clinic has run out has no place of his own until it is ended.
  if (user.app_metadata.platform_superadmin === true) {
    const { data } = await backend.endOperatorSwitches();
    if (data && !data.error && data.closed > 0) {
      return { state: "leaving", to: "/app/superadmin", freshPage: true };
    }
  }
  return toSignIn("no-access");
}

/** The service itself said no. Whoever answers in its place gives no code. */
const isRefusal = (error: HostedFailure) =>
  "status" in error && error.code !== "" && !isRetryable(error.status);
