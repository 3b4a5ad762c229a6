// Every request to the staff API that needs an answer goes through here. A lost session is renewed once, and the request
// repeated. What a refusal means is for the callers to decide.
import { ApiNetworkError, type ApiRequest, apiFetch, noteRequest } from "./api-fetch.ts";
import { handleAuthLost } from "./auth-lost.ts";
import { noteClinicTime } from "./clinic-clock.ts";
import { withClinic } from "./clinic-of-page.ts";
import { withSafety } from "./from-queue.ts";
import { heldToken, signedInPerson } from "./held-session.ts";
import { recoverShellSession } from "./session-hooks.ts";
import { forgetRunningReads } from "./shared-reads.ts";

const REPEAT_AFTER_MS = 300;

/**
 * Resolves with any answer, also with a refusal. When the session is gone for good, it never settles, and the page leaves
 * for the sign-in. While the sign-in service can't be asked, it fails as without a network. `repeats5xx`: a server in
 * trouble is asked once more.
 */
export async function staffFetch(
  path: string,
  init?: RequestInit,
  { repeats5xx = false } = {},
): Promise<Response> {
  const request = withSafety(init);
  const address = withClinic(path);
  const response = await fetchWithSession(address, request);
  if (response.status < 500 || !repeats5xx) return response;
  await noteRequest(address, request, new Promise((resolve) => setTimeout(resolve, REPEAT_AFTER_MS)));
  return fetchWithSession(address, request);
}

async function fetchWithSession(path: string, init?: ApiRequest): Promise<Response> {
  const person = signedInPerson();
  const token = heldToken();
  let response = await apiFetch(path, init);
  // Another request may have renewed the session while this one was on its way.
  if (response.status === 401 && heldToken() !== token && person && signedInPerson() === person) {
    response = await apiFetch(path, init);
  }
  if (response.status === 401) {
    const recovery = await noteRequest(path, init, recoverShellSession());
    const isRefreshed = recovery === "refreshed";
    // If somebody else has signed in meanwhile, the request must not be sent in their name.
    if (recovery === "undetermined" || (isRefreshed && signedInPerson() !== person)) {
      throw new SessionUndeterminedError(path);
    }
    if (isRefreshed) response = await apiFetch(path, init);
  }
  noteClinicTime(response);
  const isOver =
    response.status === 401 || (response.status === 409 && (await isSwitchInvalid(response.clone())));
  return isOver ? leavePage() : response;
}

/** The API answered, but nobody knows whether the person is still signed in. That counts as no answer. */
class SessionUndeterminedError extends ApiNetworkError {
  constructor(path: string) {
    super(path, false, undefined);
    this.message = `${path} → 401 (session undetermined)`;
  }
}

/** The operator's visit to the clinic has ended, or they have moved to another one. This page is closed to them. */
async function isSwitchInvalid(response: Response): Promise<boolean> {
  const body = await response.json().catch(() => null);
  return body?.error === "switch_invalid";
}

/**
 * Leaves for the sign-in, or an operator's console. Never settles, so that no screen shows an error or an empty list
 * meanwhile. Reads still running have lost the session too, so the next person must not join them.
 */
async function leavePage(): Promise<never> {
  forgetRunningReads();
  await handleAuthLost();
  return new Promise<never>(() => {});
}
