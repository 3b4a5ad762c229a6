// Where a sign-in leads. An address from outside may only ever lead to a page of the staff app, or to the sign-in of
// another surface of the same site.
import { isBundledShell } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { RESET_ENTRIES } from "../../data/tables/reset-entries.ts";
import { isStaffAppPath } from "../boot/theme-mode.ts";
import type { ShellRouter } from "../routes/router.ts";
import { isShellRoute, shellHref } from "../routes/routes.ts";

/** The clinic's public site sends people here to sign in, and expects them back in its edit mode. */
const SITE_IN_EDIT_MODE = "/site?edit=1";

const PATH = /^\/(?![/\\])[A-Za-z0-9\-._~!$&'()*+,;=:%/?#]*$/;

/** The path when it is safe to open after a sign-in, else null. */
export function safeNextPath(path: unknown): string | null {
  if (typeof path !== "string" || path.length > 2048) return null;
  if (!PATH.test(path) || path.includes("%00")) return null;
  const isStaffPage = isStaffAppPath(path.replace(/[?#].*$/, "")) && isShellRoute(path);
  const isOtherSurface = RESET_ENTRIES.includes(path) || path === SITE_IN_EDIT_MODE;
  // The pages of an installed app stand on another origin than the other surfaces.
  return isStaffPage || (isOtherSurface && !isBundledShell()) ? path : null;
}

export const isSafeNextPath = (path: unknown): path is string => safeNextPath(path) !== null;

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
  if (!isShellRoute(path)) location.replace(path);
  // The session ended on that very page. The browser goes back to it, so that what was typed there is there again.
  else if (isPageBefore(shellHref(path))) history.back();
  else router.replace(shellHref(path));
}

/** False in web views that don't tell. */
function isPageBefore(href: string): boolean {
  const { navigation } = window;
  const before = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - 1];
  return before?.sameDocument === true && before.url === new URL(href, location.href).href;
}
