// Where a path leads: to a page inside the app, or to the web site outside it.
import { openExternalUrl } from "../bridges/phone-shell.ts";
import { isShellRoute, shellHref, WEB_ORIGIN } from "./routes.ts";

export type NavigationDecision = { kind: "route"; to: string } | { kind: "external"; url: string };

export function decideNavigation(path: string): NavigationDecision {
  return isShellRoute(path)
    ? { kind: "route", to: shellHref(path) }
    : { kind: "external", url: WEB_ORIGIN + path };
}

export function navigateShell(router: { push(href: string): void }, path: string): NavigationDecision {
  const decision = decideNavigation(path);
  if (decision.kind === "route") router.push(decision.to);
  else openExternalUrl(decision.url);
  return decision;
}

/**
 * For pages that only lead on, such as the root page. A path of the web site opens outside, and the app shows "/go".
 */
export function leaveFor(router: { replace(href: string): void }, path: string): void {
  const decision = /^\/?([?#]|$)/.test(path)
    ? ({ kind: "route", to: "/go" } as const)
    : decideNavigation(path);
  router.replace(decision.kind === "route" ? decision.to : "/go");
  if (decision.kind === "external") openExternalUrl(decision.url);
}
