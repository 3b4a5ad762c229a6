// Where a sign-in leads, and how the sign-in page is told so. An address from outside may only ever lead to a page of
// the staff app, or to the sign-in of another surface of the same site.
import { isBundledShell } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { RESET_ENTRIES } from "../../data/tables/reset-entries.ts";
import { isStaffAppPath } from "../boot/theme-mode.ts";
import type { ShellRouter } from "../routes/router.ts";
import { isShellRoute, shellHref } from "../routes/routes.ts";

const PATH = /^\/(?![/\\])[A-Za-z0-9\-._~!$&'()*+,;=:%/?#]*$/;

/** The path when it is safe to open after a sign-in, else null. */
export function safeNextPath(path: unknown): string | null {
  if (typeof path !== "string" || path.length > 2048) return null;
  if (!PATH.test(path) || path.includes("%00")) return null;
  const isStaffPage = isStaffAppPath(path.replace(/[?#].*$/, "")) && isShellRoute(path);
  // The pages of an installed app stand on another origin than the other surfaces.
  return isStaffPage || (RESET_ENTRIES.includes(path) && !isBundledShell()) ? path : null;
}

export function personaHomePath(role: string | null | undefined): string {
  return role === "receptionist" ? "/app/reservations" : "/app";
}

/** The page to open after a sign-in: the one that was asked for, else the home of the person's role. */
export async function destinationOf(nextPath: string | null): Promise<string> {
  // When the role can't be read, this is the home that every role has.
  return nextPath ?? personaHomePath((await getBackendClient().readEffectiveProfile()).data?.role);
}

/** Opens it in place of the present page, so that the back button doesn't lead to the sign-in again. */
export function openDestination(router: ShellRouter, path: string): void {
  if (isShellRoute(path)) router.replace(shellHref(path));
  else location.replace(path);
}

/**
 * Why the person must sign in. "no-access": the account has no place among the staff. "mfa-required": only the
 * authenticator's code is missing. "interrupted": the session ended before the code was entered.
 */
export type SignInReason = "no-access" | "mfa-required" | "interrupted";

export function signInPath(reason: SignInReason | null, nextPath: string | null): string {
  const query = new URLSearchParams({ ...(reason && { reason }), ...(nextPath && { next: nextPath }) });
  return query.size > 0 ? `/login?${query}` : "/login";
}
