// Every request to the staff API that needs an answer goes through here. A lost session is renewed once, and the request
// repeated. What a refusal means is for the callers to decide.
import {
  ApiNetworkError,
  type ApiRequest,
  apiFetch,
  isWrite,
  noteRequest,
  STAGING_AREA,
} from "./api-fetch.ts";
import { handleAuthLost } from "./auth-lost.ts";
import { named } from "./client-ref.ts";
import { noteClinicTime } from "./clinic-clock.ts";
import { withClinic } from "./clinic-of-page.ts";
import { withSafety } from "./from-queue.ts";
import { heldToken, signedInPerson } from "./held-session.ts";
import { forgetRequests } from "./running-requests.ts";
import { recoverShellSession } from "./session-hooks.ts";
import { forgetRunningReads } from "./shared-reads.ts";
import "./staff-sender.ts";

const REPEAT_AFTER_MS = 300;
/** Only what failed sooner is sent again. Whoever has waited longer is told at once. */
const SOON_MS = 5000;
const IN_TROUBLE = [500, 502, 503, 504];

/** The last change that this page has sent to each record. One that is sent again late must not undo a newer one. */
const lastChanges = new Map<string, symbol>();

/**
 * Resolves with any answer, also with a refusal. When the session is gone for good, it never settles, and the page leaves
 * for the sign-in. While the sign-in service can't be asked, it fails as without a network.
 *
 * A change without a clear answer is sent once more: the clinic may have it, and then knows it again by its `clientRef`.
 * The device's queue sends its own changes again. `repeats5xx`: for a read, too, a server in trouble is asked once more.
 */
export async function staffFetch(
  path: string,
  init?: RequestInit,
  { repeats5xx = isWrite(init) } = {},
): Promise<Response> {
  // Whoever moves an archive looks by themselves what has arrived.
  if (path === STAGING_AREA) return fetchWithSession(withClinic(path), withSafety(init));
  const [address, request] = named(withClinic(path), withSafety(init));
  const person = signedInPerson();
  const change = Symbol();
  const isReplaced = () =>
    /^(PUT|PATCH|DELETE)$/.test(init?.method ?? "") && lastChanges.get(path) !== change;
  if (isWrite(init)) lastChanges.set(path, change);
  const begunAt = performance.now();
  const first = fetchWithSession(address, request);
  const isLost = await first.then(
    ({ status }) => repeats5xx && IN_TROUBLE.includes(status),
    (error) => isWrite(init) && !request?.isSafe && isConnectionLost(error),
  );
  if (!isLost || performance.now() - begunAt > SOON_MS) return first;
  await noteRequest(address, request, new Promise((resolve) => setTimeout(resolve, REPEAT_AFTER_MS)));
  // Nothing is sent in the name of somebody who has signed in meanwhile.
  return signedInPerson() === person && !isReplaced() ? fetchWithSession(address, request) : first;
}

/** The device still sees a network. */
const isConnectionLost = (error: unknown) =>
  error instanceof ApiNetworkError && !error.offline && !(error instanceof SessionUndeterminedError);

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
  forgetRequests();
  await handleAuthLost();
  return new Promise<never>(() => {});
}
