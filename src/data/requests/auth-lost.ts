// Leaves the page when the session is gone for good: once, however many requests find out.
import { beginLeaving, isLeaving } from "../tables/leaving.ts";
import { apiFetch } from "./api-fetch.ts";
import { navigateAuthLost } from "./session-hooks.ts";
import { returnPath, signInPath } from "./sign-in-path.ts";

let run: Promise<void> | null = null;
const listeners = new Set<() => void>();

/**
 * Calls the listener when the page begins to leave, because requests that lost the session never settle. Returns a
 * function that removes the listener.
 */
export function onAuthLoss(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Another request found out first. The sign-in that it has opened must go on leading back to the same page. */
const isAtSignIn = () => globalThis.location?.pathname === "/login";

export function handleAuthLost(): Promise<void> {
  if (isLeaving() || isAtSignIn()) return Promise.resolve();
  run ??= leave().finally(() => {
    run = null;
  });
  return run;
}

async function leave(): Promise<void> {
  for (const listener of [...listeners]) listener();
  if (!(await isInsideClinic())) {
    // A save that was just kept on this device may have led to the new record. The sign-in leads back there.
    if (!isAtSignIn()) navigateAuthLost(signInPath(null, returnPath()));
    return;
  }
  // The operator may have moved to another clinic in another window. Their visit there goes on, here too.
  if (await isAnswered("/api/staff/session")) {
    beginLeaving();
    return location.assign("/app");
  }
  await apiFetch("/api/staff/superadmin/exit", { method: "POST" }).catch(() => {});
  navigateAuthLost("/app/superadmin");
}

const isAnswered = (path: string): Promise<boolean> =>
  apiFetch(path, { cache: "no-store" }).then(
    ({ ok }) => ok,
    () => false,
  );

/** Whether the person is the platform's operator, at work inside a clinic. They go back to their console. */
async function isInsideClinic(): Promise<boolean> {
  try {
    const response = await apiFetch("/api/staff/superadmin/status", { cache: "no-store" });
    const status = response.ok ? await response.json() : null;
    return status?.ok === true && status.active === true;
  } catch {
    return false;
  }
}
