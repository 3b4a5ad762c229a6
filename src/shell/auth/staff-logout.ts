// A sign-out deletes the clinic's data from this device and ends its alerts, the session and an operator's switch into
// another clinic. A step that fails or hangs doesn't stop it. It asks first only when something would be lost or may be, or
// when nobody could sign in again.
import { forgetKeptForPerson } from "../../data/kept-for-person.ts";
import { isOutOfReach } from "../../data/offline/sync-status.ts";
import { findLosses } from "../../data/page-losses.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { leaveClinic } from "../../data/requests/leave-clinic.ts";
import { beginLeaving } from "../../data/tables/leaving.ts";
import { mayLeave } from "../leaving/leave-question.ts";
import { formsClosed } from "../leaving/loss-question.ts";
import { releasePushDevice } from "../notify/push-owner.ts";
import type { ShellRouter } from "../routes/router.ts";
import { type DeviceStore, getDeviceStore } from "./device-store.ts";
import { coverPage, tellOthersMayRemain } from "./sign-out-dialogs.ts";

const STEP_MS = 5000;

type Router = Pick<ShellRouter, "replace">;
type SignOutScope = "local" | "global";

/** Leads to "/go", unless the person decides to stay. */
export function staffLogout(router: Router): Promise<void> {
  return leave(router, "local");
}

/** Signs out on every device of the account. */
export function staffLogoutEverywhere(router: Router): Promise<void> {
  return leave(router, "global");
}

async function leave(router: Router, scope: SignOutScope): Promise<void> {
  const work = await askFirst("signOut");
  if (work === "stays") return;
  const signOut = await endStay(scope, { keepsUnsent: work === "unchecked" }, () => router.replace("/go"));
  if (scope === "global" && (!signOut || signOut.error)) tellOthersMayRemain();
}

/**
 * Sends what waits on this device, and asks the person what to do if something remains. "unchecked": the device can't tell.
 * "stays": they have decided to stay.
 */
export async function askFirst(
  way: "signOut" | "deleteAccount",
): Promise<"sent or dropped" | "unchecked" | "stays"> {
  const store = getDeviceStore();
  const unsent = store ? await findUnsent(store) : 0;
  // A change on its way is among the unsent ones.
  const losses = findLosses().filter(({ what }) => what !== "change");
  // Nobody signs in again after their account is deleted.
  const isAway = way === "signOut" && isOutOfReach();
  if (!(await mayLeave(way, { losses, unsent, isAway }))) return "stays";
  return unsent === null ? "unchecked" : "sent or dropped";
}

/** Cleans the device, ends the session and leads away from the page. Returns what the sign-in service said, if anything. */
export async function endStay(
  scope: SignOutScope,
  { keepsUnsent }: { keepsUnsent: boolean },
  goAway: () => void,
) {
  const store = getDeviceStore();
  const uncoverPage = coverPage();
  beginLeaving();
  forgetKeptForPerson();
  await attempt(() => store?.wipe(keepsUnsent));
  await attempt(() => store?.forgetPage());
  await attempt(() => releasePushDevice("staff"));
  await attempt(leaveClinic);
  const signOut = await attempt(() => getBackendClient().signOut(scope));
  goAway();
  uncoverPage();
  return signOut;
}

/** How many writes can't be sent now. Null when the device's store doesn't tell. */
async function findUnsent(store: DeviceStore): Promise<number | null> {
  const count = async () => (await attempt(() => store.waiting())) ?? null;
  const uncoverPage = coverPage();
  let unsent = await count();
  // What a form is sending may be between two steps, and count as typed only.
  if (unsent || findLosses().length > 0) {
    await attempt(() => store.drain());
    unsent = await count();
    await attempt(formsClosed);
  }
  uncoverPage();
  return unsent;
}

/** The step's answer; undefined when it fails or takes too long. */
async function attempt<Answer>(step: () => Answer | Promise<Answer>): Promise<Answer | undefined> {
  const limit = new Promise<undefined>((resolve) => setTimeout(resolve, STEP_MS));
  try {
    return await Promise.race([step(), limit]);
  } catch {
    return undefined;
  }
}
