// The session is gone for good: the page leaves, once for all requests that found out.
import { isLeaving } from "../tables/leaving.ts";
import { apiFetch } from "./api-fetch.ts";
import { navigateAuthLost } from "./session-hooks.ts";

let run: Promise<void> | null = null;
const listeners = new Set<() => void>();

/** Tells as soon as the page begins to leave: calls that lost their session never end. Answers how to stop that. */
export function onAuthLoss(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

export function handleAuthLost(): Promise<void> {
  if (isLeaving()) return Promise.resolve();
  run ??= leave().finally(() => {
    run = null;
  });
  return run;
}

async function leave(): Promise<void> {
  for (const listener of [...listeners]) listener();
  if (!(await isInsideClinic())) return navigateAuthLost("/login");
  await apiFetch("/api/staff/superadmin/exit", { method: "POST" }).catch(() => {});
  navigateAuthLost("/app/superadmin");
}

/** Whether this is the platform's operator, switched into a clinic: he goes back to his console. */
async function isInsideClinic(): Promise<boolean> {
  try {
    const response = await apiFetch("/api/staff/superadmin/status", { cache: "no-store" });
    const status = response.ok ? await response.json() : null;
    return status?.ok === true && status.active === true;
  } catch {
    return false;
  }
}
