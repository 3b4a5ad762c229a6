// Who may see the staff pages: a person with a session, the second factor if the account has one, and a place among the
// staff. When the sign-in service can't be reached or fails, nobody is refused, and the session on the device counts.
import { wipeEndedSession } from "../../../data/offline/device/wipe.ts";
import { deviceStore } from "../../../data/offline/device-store.ts";
import { writesUnderWay } from "../../../data/offline/writes/under-way.ts";
import { onAuthLoss } from "../../../data/requests/auth-lost.ts";
import { documentCookies } from "../../../data/requests/cookie-store.ts";
import { readHeldSession, signedInPerson } from "../../../data/requests/held-session.ts";
import { getBackendClient, type HostedFailure } from "../../../data/requests/hosted-client.ts";
import { isRetryable } from "../../../data/requests/request-errors.ts";
import { returnPath, type SignInReason, signInPath } from "../../../data/requests/sign-in-path.ts";
import { whenSilent } from "../../../data/requests/silence.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { isLeaving } from "../../../data/tables/leaving.ts";
import { setDeviceStore } from "../../../shell/auth/device-store.ts";
import { askAboutPerson } from "../../../shell/auth/first-questions.ts";
import { stepUpRequiredFor } from "../../../shell/auth/second-factor.ts";
import { endAlerts } from "../../../shell/notify/shown-alerts.ts";

export type GateOutcome =
  | { state: "enter" }
  /** The person enters although the service has not answered everything. `last`: what holds once it has. */
  | { state: "enter-undetermined"; last?: Promise<GateOutcome> }
  /** `freshPage`: the next page must be loaded anew, so that it is checked anew. */
  | { state: "leaving"; to: string; freshPage?: true };

/** Somebody who has just signed out here doesn't come back to the page, and nor does the next person. */
const toSignIn = (reason: SignInReason | null = null): GateOutcome => ({
  state: "leaving",
  to: signInPath(reason, isLeaving() ? null : returnPath()),
});

// Behind this gate the clinic's data is stored on the device, and a sign-out must delete it again.
setDeviceStore(deviceStore);

// When the session ends, what is being saved is first kept on this device, and its form opens the new record. Otherwise
// people would come back to an empty form and type everything again. Then the clinic's records go. Its alerts go at once.
const forgetSession = () => {
  if (!signedInPerson()) void endAlerts("staff").catch(() => {});
  // Where the device's store doesn't open, the sign-in page tries again.
  return Promise.allSettled(writesUnderWay())
    .then(wipeEndedSession)
    .catch(() => {});
};
onAuthLoss(forgetSession);

/** Nobody waits longer for the sign-in service, and not at all while the clinic is silent. */
const PATIENCE_MS = 3000;

export async function passStaffGate(): Promise<GateOutcome> {
  const answered = checkPresent();
  const tooLate = new Error("no answer in time");
  try {
    return await withinTime(answered, PATIENCE_MS, () => tooLate, whenSilent);
  } catch (error) {
    if (error !== tooLate) throw error;
  }
  const held = readHeldSession(documentCookies);
  if (!held) return answered;
  if (stepUpRequiredFor(held.user, held.access_token)) return toSignIn("mfa-required");
  return { state: "enter-undetermined", last: answered };
}

async function checkPresent(): Promise<GateOutcome> {
  const person = signedInPerson();
  const outcome = await check();
  // If somebody else has signed in meanwhile, in another tab, the outcome is not about them.
  return signedInPerson() === person ? outcome : checkPresent();
}

async function check(): Promise<GateOutcome> {
  const backend = getBackendClient();
  const asked = askAboutPerson();
  const account = await asked.account;
  const isUnanswered = account.error !== null && !isRefusal(account.error);
  const held = readHeldSession(documentCookies);
  const user = isUnanswered ? held?.user : account.data;
  if (!user) {
    void forgetSession();
    return toSignIn();
  }
  // Checked first, so that nobody can avoid the second factor by cutting the network.
  if (stepUpRequiredFor(user, held?.access_token ?? null)) return toSignIn("mfa-required");
  if (isUnanswered) return { state: "enter-undetermined" };

  const place = user.id === asked.personId ? asked.place : undefined;
  const profile = await (place ?? backend.readStaffProfile(user.id));
  if (profile.error)
    return isRefusal(profile.error) ? toSignIn("no-access") : { state: "enter-undetermined" };
  if (profile.data) return { state: "enter" };
  // An operator whose visit to a clinic has expired has no access anywhere until the visit is ended.
  if (user.app_metadata.platform_superadmin === true) {
    const { data } = await backend.endOperatorSwitches();
    if (data && !data.error && data.closed > 0) {
      return { state: "leaving", to: "/app/superadmin", freshPage: true };
    }
  }
  return toSignIn("no-access");
}

/** The sign-in service itself refused. An answer from something in between, such as a guest network, has no code. */
const isRefusal = (error: HostedFailure) =>
  "status" in error && error.code !== "" && !isRetryable(error.status);
