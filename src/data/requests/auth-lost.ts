// Leaves the page when the session is gone for good: once, however many requests find out.
import { isLeaving } from "../tables/leaving.ts";
import { apiFetch } from "./api-fetch.ts";
import { navigateAuthLost } from "./session-hooks.ts";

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

export function handleAuthLost(): Promise<void> {
  if (isLeaving()) return Promise.resolve();
  run ??= leave().finally(() => {
    run = null;
  });
  return run;
}

/**
 * The page to which a sign-in leads back. Null for the home screen, because a sign-in leads to the person's own first
 * screen anyway.
 */
export function returnPath(): string | null {
  const { pathname, search } = globalThis.location ?? {};
  const path = `${pathname}${search}`;
  return /^\/app(\/.|\/?\?)/.test(path) ? path : null;
}

async function leave(): Promise<void> {
  const next = returnPath();
  for (const listener of [...listeners]) listener();
  if (!(await isInsideClinic())) {
    return navigateAuthLost(next ? `/login?next=${encodeURIComponent(next)}` : "/login");
  }
  await apiFetch("/api/staff/superadmin/exit", { method: "POST" }).catch(() => {});
  navigateAuthLost("/app/superadmin");
}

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
