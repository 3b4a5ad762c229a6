// Which paths are pages of the app. The build writes one static file for each path below. Every other path belongs to
// the web site and opens outside the app.
import { API_ORIGIN, HAS_TRIAL_PAGES, PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";

export const KIT_PATH = "/app/kit";

export const SHELL_ROUTES: ReadonlySet<string> = new Set([
  "/",
  "/go",
  "/login",
  "/app",
  "/app/add",
  "/app/analytics",
  "/app/analytics/whatsapp",
  "/app/chats",
  "/app/comms",
  "/app/datasec",
  "/app/finance",
  "/app/inventory",
  "/app/invoices",
  "/app/profiles",
  "/app/reservations",
  "/app/settings",
  "/app/siteadmin",
  "/app/superadmin",
  "/app/website",
  "/portal",
  "/portal/find",
  "/portal/login",
  ...(HAS_TRIAL_PAGES ? [KIT_PATH] : []),
]);

/** The origin of the paths that are not pages of the app. */
export const WEB_ORIGIN = API_ORIGIN || PUBLIC_WEB_ORIGIN;

const PROFILE = /^\/app\/profiles\/([^/?#]+)\/?(\?[^#]*)?(#.*)?$/;

/**
 * A patient's chart has no page of its own: `/app/profiles/<id>` becomes the patients' page with the id in its query.
 */
export function shellHref(path: string): string {
  const [, id, query = "", fragment = ""] = PROFILE.exec(path) ?? [];
  if (!id) return path;
  const parameters = new URLSearchParams(query);
  parameters.set("id", decoded(id));
  return `/app/profiles?${parameters}${fragment}`;
}

/** Takes any value, because some come from outside, such as the address in an alert. */
export function isShellRoute(path: unknown): boolean {
  if (typeof path !== "string" || !/^\/(?!\/)/.test(path)) return false;
  const page = shellHref(path).replace(/[?#].*$/s, "");
  return SHELL_ROUTES.has(page.length > 1 ? page.replace(/\/$/, "") : page);
}

/** Where patients come in. Those who aren't signed in first read where their clinic's sign-in is. */
export const patientDoorHref = (isSignedIn: boolean): string => (isSignedIn ? "/portal" : "/portal/find");

/** An id that can't be decoded stays as it is. The patients' page then finds no such patient. */
function decoded(id: string): string {
  try {
    return decodeURIComponent(id);
  } catch {
    return id;
  }
}
