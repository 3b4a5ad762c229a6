// An alert's address comes from outside, so only a path of this app is opened.
import { navigateAuthLost } from "../../data/requests/session-hooks.ts";
import { PUBLIC_WEB_ORIGIN } from "../../data/settings.ts";
import { tellReturn } from "../../kit/on-return.ts";
import { shellHref } from "../routes/routes.ts";

/** The path when it leads to the app's own origin, else null. */
export function sameOriginNotificationPath(path: unknown, base: string = PUBLIC_WEB_ORIGIN): string | null {
  if (typeof path !== "string" || !/^\/(?![/\\])/.test(path)) return null;
  try {
    return new URL(path, base).origin === new URL(base).origin ? path : null;
  } catch {
    return null;
  }
}

export function openNotificationTarget(url: unknown): void {
  const path = sameOriginNotificationPath(url);
  try {
    if (path) navigateAuthLost(shellHref(path));
  } catch {
    // the page stays where it is
  }
  tellReturn();
}
