// Why the sign-in service did not do what it was asked.
import type { HostedFailure } from "../../data/requests/hosted-client.ts";
import { isAuthRetryableFetchError } from "../../data/requests/session-hooks.ts";

/**
 * "throttled": it looks at nothing before a pause is over. "unreached": it said nothing about what was typed. "full": its
 * disk is, so it can't sign anybody in.
 */
export type SignInFailure = "refused" | "throttled" | "unreached" | "full";

const THROTTLE_MESSAGE =
  /rate limit|only request this after|Too many failed sign-in attempts for this account/i;

export function failureOf(error: Partial<HostedFailure>): SignInFailure {
  const { status, code, message = "" } = error as { status?: number; code?: string; message?: string };
  if (status === 429 || code === "over_request_rate_limit" || THROTTLE_MESSAGE.test(message)) {
    return "throttled";
  }
  // Of a server in trouble the client tells only the status.
  if (message === "answered 507") return "full";
  // The service's own refusals have a code. Something in between, such as a guest network, answers without one.
  return isAuthRetryableFetchError(error) || !code ? "unreached" : "refused";
}
