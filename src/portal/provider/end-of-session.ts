// What has to end or go with a session: an operator's look at the portal, and what a patient leaves on the device. Its code
// is downloaded when somebody signs in or out, not before.
import { leaveClinic } from "../../data/requests/leave-clinic.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { fetchPage } from "../../shell/routes/page-loader.ts";

export { forgetPageMemory } from "../../data/page-memory.ts";
export { forgetNotifyPrefs } from "../../shell/notify/preferences.ts";
export { forgetPushSession, releasePushDevice } from "../../shell/notify/push-owner.ts";

/** After a sign-out that failed: the patient is still here, and their alerts come as before. */
export const registerAgain = (): Promise<void> =>
  import("../../shell/notify/push-registration.ts")
    .then(({ registerForSession }) => registerForSession("portal"))
    .catch(() => {});

const ANSWER_MS = 15_000;

/** Ends the operator's switch too. What the device's own patient has here stays. */
export async function endPreview(): Promise<void> {
  // With the staff's pages comes what renews the operator's own session, which the platform asks for here.
  await fetchPage("/app/superadmin").catch(() => {});
  await withinTime(leaveClinic(), ANSWER_MS).catch(() => {});
}
