// A sign-out deletes the clinic's data from this device and ends its alerts, the session and an operator's switch into
// another clinic. A step that fails or hangs doesn't stop it. It asks first only when unsent changes would be lost.
import { apiFetch } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { beginLeaving } from "../../data/tables/leaving.ts";
import { releasePushDevice } from "../notify/push-owner.ts";
import type { ShellRouter } from "../routes/router.ts";
import { type DeviceStore, getDeviceStore } from "./device-store.ts";
import { askToDropWrites, coverPage, tellOthersMayRemain } from "./sign-out-dialogs.ts";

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
  if (store && !(await mayWipe(store))) return;

  const uncoverPage = coverPage();
  beginLeaving();
  await attempt(() => store?.wipe());
  await attempt(() => store?.forgetPage());
  await attempt(() => releasePushDevice("staff"));
  await attempt(() => apiFetch("/api/staff/superadmin/exit", { method: "POST" }));
  const signOut = await attempt(() => getBackendClient().signOut(scope));
  router.replace("/go");
  uncoverPage();
  if (scope === "global" && (!signOut || signOut.error)) tellOthersMayRemain();
}

async function mayWipe(store: DeviceStore): Promise<boolean> {
  if ((await store.waiting()) === 0) return true;
  const uncoverPage = coverPage();
  await attempt(() => store.drain());
  uncoverPage();
  const left = await store.waiting();
  return left === 0 || askToDropWrites(left);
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
