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
  try {
    return (await getBackendClient().readSession()).data?.access_token ?? null;
  } catch {
    return null;
  }
}

let recovering: Promise<SessionRecoveryResult> | null = null;

/** All requests that lose the session at one moment share one refresh. */
export function recoverSessionOnce(): Promise<SessionRecoveryResult> {
  recovering ??= recoverSession().finally(() => {
    recovering = null;
  });
  return recovering;
}

async function recoverSession(): Promise<SessionRecoveryResult> {
  try {
    const { data, error } = await getBackendClient().refreshSession();
    if (data?.access_token) return "refreshed";
    if (isAuthRetryableFetchError(error)) return "undetermined";
  } catch (error) {
    if (isAuthRetryableFetchError(error)) return "undetermined";
  }
  await getBackendClient()
    .signOut("local")
    .catch(() => {});
  return "dead";
}

setShellAccessTokenProvider(readShellAccessToken);
setShellSessionRecovery(recoverSessionOnce);

/** Stands in the root layout, so that this module is part of every page. */
export function ShellAuthBoot() {
  return null;
}
