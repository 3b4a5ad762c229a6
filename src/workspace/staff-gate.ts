// Who may see a staff page, and as whom: a session, its second factor when the account has one, and a seat at a
// clinic.
import type { StaffSession } from "../data/records/session.ts";
import { isApiNetworkError } from "../data/requests/api-fetch.ts";
import { getBackendClient } from "../data/requests/hosted-client.ts";
import { statusOf } from "../data/requests/request-errors.ts";
import { isAuthRetryableFetchError } from "../data/requests/session-hooks.ts";
import { staffRequest } from "../data/requests/staff-requests.ts";
import { stepUpRequiredFor } from "../shell/auth/second-factor.ts";

const LIMIT_MS = 15_000;

export type GateOutcome =
  | { kind: "open"; session: StaffSession }
  /** The person has to sign in, or to sign in differently. */
  | { kind: "leave"; to: string }
  | { kind: "unreached" }
  | { kind: "failed" };

export async function passStaffGate(): Promise<GateOutcome> {
  const backend = getBackendClient();
  const held = await backend.readSession();
  if (isAuthRetryableFetchError(held.error)) return { kind: "unreached" };
  if (!held.data) return { kind: "leave", to: "/login" };
  // the service confirms that the account still exists, and knows its factors
  const user = await backend.readUser();
  if (isAuthRetryableFetchError(user.error)) return { kind: "unreached" };
  if (!user.data) return { kind: "leave", to: "/login" };
  if (stepUpRequiredFor(user.data, held.data.access_token)) {
    return { kind: "leave", to: "/login?reason=mfa-required" };
  }
  try {
    const session = await staffRequest<StaffSession>("/session", { signal: AbortSignal.timeout(LIMIT_MS) });
    return { kind: "open", session };
  } catch (error) {
    if (statusOf(error) === 403) return { kind: "leave", to: "/login?reason=no-access" };
    const tookTooLong = error instanceof DOMException && error.name === "TimeoutError";
    return { kind: tookTooLong || isApiNetworkError(error) ? "unreached" : "failed" };
  }
}
