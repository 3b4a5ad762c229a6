// Gives the requests their access token and their way back from a lost session. Loading this module is what
// counts: it happens with the root layout, before any page renders.
import { setShellAccessTokenProvider } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import {
  isAuthRetryableFetchError,
  type SessionRecoveryResult,
  setShellSessionRecovery,
} from "../../data/requests/session-hooks.ts";
import "./returned-page.ts";

export async function readShellAccessToken(): Promise<string | null> {
  return (await getBackendClient().readSession()).data?.access_token ?? null;
}

/**
 * All requests that lose the session at one moment share the client's one refresh. A session whose refresh is
 * refused has then left this browser already.
 */
export async function recoverSessionOnce(): Promise<SessionRecoveryResult> {
  const { data, error } = await getBackendClient().refreshSession();
  if (data) return "refreshed";
  return isAuthRetryableFetchError(error) ? "undetermined" : "dead";
}

setShellAccessTokenProvider(readShellAccessToken);
setShellSessionRecovery(recoverSessionOnce);

/** Stands in the root layout, so that this module is part of every page. */
export function ShellAuthBoot() {
  return null;
}
