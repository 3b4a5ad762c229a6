// Registers how requests get their access token and how they recover a lost session. That happens when this module
// loads, before any staff page renders.
import { setShellAccessTokenProvider } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import {
  isAuthRetryableFetchError,
  type SessionRecoveryResult,
  setShellSessionRecovery,
} from "../../data/requests/session-hooks.ts";
import "../../data/requests/staff-sender.ts";
import "./returned-page.ts";

export async function readShellAccessToken(): Promise<string | null> {
  return (await getBackendClient().readSession()).data?.access_token ?? null;
}

/**
 * Requests that lose the session at the same moment share one refresh. When the refresh is refused, the client has
 * already deleted the session from this browser.
 */
export async function recoverSessionOnce(): Promise<SessionRecoveryResult> {
  const { data, error } = await getBackendClient().refreshSession();
  if (data) return "refreshed";
  return isAuthRetryableFetchError(error) ? "undetermined" : "dead";
}

setShellAccessTokenProvider(readShellAccessToken);
setShellSessionRecovery(recoverSessionOnce);
