// Two functions that the shell registers for the requests below it: one renews a lost session, the other leaves for
// another page of the app.

/**
 * "refreshed": repeat the request once. "undetermined": the sign-in service could not be asked, the session may
 * still be good. "dead": the session is gone. "none": nobody registered a recovery.
 */
export type SessionRecoveryResult = "refreshed" | "undetermined" | "dead" | "none";

let recovery: (() => Promise<SessionRecoveryResult>) | null = null;
let navigate: ((path: string) => void) | null = null;

export function setShellSessionRecovery(recover: (() => Promise<SessionRecoveryResult>) | null): void {
  recovery = recover;
}

export async function recoverShellSession(): Promise<SessionRecoveryResult> {
  if (!recovery) return "none";
  try {
    return await recovery();
  } catch {
    return "undetermined";
  }
}

export function setShellNavigate(go: ((path: string) => void) | null): void {
  navigate = go;
}

/** Goes to another page inside the app; null until the layout has registered it. */
export function getShellNavigate(): ((path: string) => void) | null {
  return navigate;
}

/** Leaves for an app path: inside the app when it can, else by loading the page. */
export function navigateAuthLost(path: string): void {
  if (navigate) navigate(path);
  else location.assign(path);
}

/** Whether the hosted client reports that it did not reach the service. Nobody is signed out by that. */
export function isAuthRetryableFetchError(value: unknown): boolean {
  return (
    typeof value === "object" &&
    value !== null &&
    "__isAuthError" in value &&
    "name" in value &&
    value.name === "AuthRetryableFetchError"
  );
}
