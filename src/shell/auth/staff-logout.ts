// A sign-out deletes the clinic's data from this device and ends its alerts, the session and an operator's switch into
// another clinic. A step that fails or hangs doesn't stop it. It asks first only when changes are unsent, or when the
// device can't tell.
import { forgetAllergyOff } from "../../data/allergy-off.ts";
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { beginLeaving } from "../../data/tables/leaving.ts";
import { releasePushDevice } from "../notify/push-owner.ts";
import type { ShellRouter } from "../routes/router.ts";
import { type DeviceStore, getDeviceStore } from "./device-store.ts";
import { askToDropWrites, askToLeaveUnchecked, coverPage, tellOthersMayRemain } from "./sign-out-dialogs.ts";

const STEP_MS = 5000;

type Router = Pick<ShellRouter, "replace">;

/** Leads to "/go", unless the person decides to stay. */
export function staffLogout(router: Router): Promise<void> {
  return leave(router, "local");
}

/** Signs out on every device of the account. */
export function staffLogoutEverywhere(router: Router): Promise<void> {
  return leave(router, "global");
}

async function leave(router: Router, scope: "local" | "global"): Promise<void> {
  const store = getDeviceStore();
  const unsent = store ? await findUnsent(store) : 0;
  if (unsent === null && !(await askToLeaveUnchecked())) return;
  if (unsent && !(await askToDropWrites(unsent))) return;

  const uncoverPage = coverPage();
  beginLeaving();
  forgetAllergyOff();
  await attempt(() => store?.wipe(unsent === null));
  await attempt(() => store?.forgetPage());
  await attempt(() => releasePushDevice("staff"));
  await attempt(() => apiFetch("/api/staff/superadmin/exit", { method: "POST" }));
  const signOut = await attempt(() => getBackendClient().signOut(scope));
  router.replace("/go");
  uncoverPage();
  if (scope === "global" && (!signOut || signOut.error)) tellOthersMayRemain();
}

/** How many writes can't be sent now. Null when the device's store doesn't tell. */
async function findUnsent(store: DeviceStore): Promise<number | null> {
  const count = async () => (await attempt(() => store.waiting())) ?? null;
  const uncoverPage = coverPage();
  let unsent = await count();
  if (unsent) {
    await attempt(() => store.drain());
    unsent = await count();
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
