// Leaves the page when the session is gone for good: once, however many requests find out.
import { beginLeaving, isLeaving } from "../tables/leaving.ts";
import { apiFetch } from "./api-fetch.ts";
import { isOperator } from "./clinic-of-page.ts";
import { writesAreKept } from "./kept-writes.ts";
import { leaveClinic } from "./leave-clinic.ts";
import { isRetryable } from "./request-errors.ts";
import { navigateAuthLost } from "./session-hooks.ts";
import { returnPath, signInPath } from "./sign-in-path.ts";
import { withinTime } from "./within-time.ts";

const WAIT_MS = 3000;

let run: Promise<void> | null = null;
const listeners = new Set<() => unknown>();

/**
 * Calls the listener when the page begins to leave, because requests that lost the session never settle, and again for
 * every request that finds out later. The page waits a moment for the promise that the listener may return. Returns a
 * function that removes the listener.
 */
export function onAuthLoss(listener: () => unknown): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Then another request found out first, and the sign-in knows already which page to lead back to. */
const isAtSignIn = () => globalThis.location?.pathname === "/login";

export function handleAuthLost(): Promise<void> {
  if (isLeaving()) return Promise.resolve();
  // Also at the sign-in: a request that loses its session there never settles, and the next write would wait for it.
  const told = Promise.all([...listeners].map((listener) => listener()));
  if (isAtSignIn()) return Promise.resolve();
  run ??= leave(told).finally(() => {
    run = null;
  });
  return run;
}

async function leave(told: Promise<unknown>): Promise<void> {
  await withinTime(told, WAIT_MS).catch(() => {});
  const isInside = await isInsideClinic();
  // The operator may have moved to another clinic in another window, and their visit there goes on, here too. Or they have
  // left the clinic that this page still shows.
  const seat = isInside || isOperator() ? await statusOfSession() : 401;
  // Another part of the page may have noticed the move too, and be loading the page anew. That breaks off the questions
  // above, which says nothing about the visit.
  if (isLeaving()) return;
  if (isInside && seat === 200) {
    await writesAreKept();
    beginLeaving();
    return location.assign("/app");
  }
  if (!isInside && seat === 401) {
    // A form that was being saved has opened its new record by now. The sign-in leads back there.
    if (!isAtSignIn()) navigateAuthLost(signInPath(null, returnPath()));
    return;
  }
  // Without a clear answer the visit may go on in another window. The console's page asks again.
  if (!isRetryable(seat)) await leaveClinic().catch(() => {});
  navigateAuthLost("/app/superadmin");
}

/** 200 when the person has a seat that they can work in; null when no answer came. */
const statusOfSession = (): Promise<number | null> =>
  apiFetch("/api/staff/session", { cache: "no-store" }).then(
    ({ status }) => status,
    () => null,
  );

/** Whether the person is the platform's operator, at work inside a clinic. */
async function isInsideClinic(): Promise<boolean> {
  try {
    const response = await apiFetch("/api/staff/superadmin/status", { cache: "no-store" });
    const status = response.ok ? await response.json() : null;
    return status?.ok === true && status.active === true;
  } catch {
    return false;
  }
}
