// Calls to the staff API. A lost session is renewed once, and the call repeated. When that fails, the page leaves for
// the sign-in. The call then never settles, so that no screen shows an error or an empty list meanwhile.
import type { UnarriveResult } from "../records/unarrive-result.ts";
import { ApiNetworkError, apiFetch, readAnswer } from "./api-fetch.ts";
import { handleAuthLost } from "./auth-lost.ts";
import { staffFailure, statusOf } from "./request-errors.ts";
import { recoverShellSession } from "./session-hooks.ts";
import { forgetRunningReads, shareRead } from "./shared-reads.ts";

export type RequestFlags = {
  /** A 5xx answer is not repeated: the first try may have stored a record that a second would double. */
  noRetry?: boolean;
  /** This is the repeat after a renewed session. */
  authRetried?: boolean;
  /** This is the repeat after a 5xx answer. */
  retried?: boolean;
};

const REPEAT_AFTER_MS = 300;

/** Identical reads without options share one request. */
export function staffRequestDeduped<Answer>(
  path: string,
  init?: RequestInit,
  flags?: RequestFlags,
): Promise<Answer> {
  if (flags || Object.keys(init ?? {}).length > 0) return staffRequest(path, init, flags);
  return shareRead(path, () => staffRequest<Answer>(path));
}

export async function staffRequest<Answer>(
  path: string,
  init?: RequestInit,
  flags: RequestFlags = {},
): Promise<Answer> {
  const response = await send(path, init);
  if (response.status === 401) {
    const recovery = flags.authRetried ? "dead" : await recoverShellSession();
    if (recovery === "refreshed") return staffRequest(path, init, { ...flags, authRetried: true });
    if (recovery === "undetermined") throw staffFailure(path, "401 (session undetermined)");
    return leavePage();
  }
  const refusal = response.ok ? null : await readBody(response);
  if (response.status === 409 && isSwitchInvalid(refusal)) return leavePage();
  if (response.status >= 500 && !flags.retried && !flags.noRetry) {
    await new Promise((resolve) => setTimeout(resolve, REPEAT_AFTER_MS));
    return staffRequest(path, init, { ...flags, retried: true });
  }
  if (!response.ok) throw staffFailure(path, response.status, refusal);
  return readAnswer(response, `/api/staff${path}`);
}

/** Null when the record does not exist. */
export async function staffRequestOrNull<Answer>(
  path: string,
  init?: RequestInit,
  flags?: RequestFlags,
): Promise<Answer | null> {
  try {
    return await staffRequestDeduped<Answer>(path, init, flags);
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

/** For updates and deletions whose answer nobody reads. A record that is already gone counts as done. */
export async function staffRequestNoBody(path: string, init?: RequestInit): Promise<void> {
  const response = await sendOnce(path, init);
  if (!response.ok && response.status !== 404) throw staffFailure(path, response.status);
}

/** The same, but it fails when the record does not exist. */
export async function staffRequestNoBodyStrict(path: string, init?: RequestInit): Promise<void> {
  const response = await sendOnce(path, init);
  if (!response.ok) throw staffFailure(path, response.status);
}

/** Takes back a patient's arrival; null when the booking no longer exists. */
export async function unarriveReservation(id: string): Promise<UnarriveResult | null> {
  const path = `/reservations/${encodeURIComponent(id)}/unarrive`;
  const response = await sendOnce(path, { method: "POST" });
  if (response.status === 404) return null;
  if (!response.ok && response.status !== 409) throw staffFailure(path, response.status);
  const body = await readBody(response);
  if (!response.ok) {
    return { ok: false, reason: body?.reason ?? "visit_has_data", blockedBy: body?.blockedBy };
  }
  return {
    ok: true,
    status: body?.status ?? "booked",
    noop: body?.noop === true,
    archivedVisits: body?.archivedVisits ?? 0,
  };
}

function send(path: string, init?: RequestInit): Promise<Response> {
  const headers = new Headers({ "content-type": "application/json" });
  new Headers(init?.headers).forEach((value, name) => {
    headers.set(name, value);
  });
  return apiFetch(`/api/staff${path}`, { ...init, headers, cache: "no-store" });
}

/**
 * Never repeats the request: when the session is lost, the page leaves at once. A web page instead of the answer comes
 * from the network on the way, such as a provider's reminder of an unpaid bill: the request has not reached the server.
 */
async function sendOnce(path: string, init?: RequestInit): Promise<Response> {
  const response = await send(path, init);
  const isWebPage = /^text\/html\b/i.test(response.headers.get("content-type") ?? "");
  if (response.ok && isWebPage) throw new ApiNetworkError(`/api/staff${path}`, false, response);
  if (response.status === 401) return leavePage();
  if (response.status === 409 && isSwitchInvalid(await readBody(response.clone()))) return leavePage();
  return response;
}

/** The operator's visit to the clinic has ended, so this page is closed to them. */
const isSwitchInvalid = (body: { error?: unknown } | null) => body?.error === "switch_invalid";

// biome-ignore lint/suspicious/noExplicitAny: what the server sent; each reader takes the fields it knows
async function readBody(response: Response): Promise<any> {
  return response.json().catch(() => null);
}

/** Never settles. Reads still running have lost the session too, so the next person must not join them. */
async function leavePage(): Promise<never> {
  forgetRunningReads();
  await handleAuthLost();
  return new Promise<never>(() => {});
}
