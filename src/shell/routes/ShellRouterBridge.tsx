// Stands around every page, so that each navigation of a screen, links included, obeys the route rules: what
// isn't a page of the app opens on the web site and leaves the app where it was.
import type { ReactNode } from "react";
import { type AroundNavHandler, Router } from "wouter";
import { openExternalUrl } from "../bridges/phone-shell.ts";
import { decideNavigation, navigateShell } from "./navigate.ts";

const aroundNav: AroundNavHandler = (navigate, href, options) => {
  if (href.startsWith("/")) {
    navigateShell({ push: (to) => navigate(to, options) }, href);
    return;
  }
  try {
    navigate(href, options);
  } catch {
    // The browser's history takes no address of another site.
    openExternalUrl(href);
  }
};

/** What a link shows and copies, and opens in a new tab. */
function linkAddress(href: string): string {
  if (!href.startsWith("/")) return href;
  const decision = decideNavigation(href);
  return decision.kind === "route" ? decision.to : decision.url;
}

export function ShellRouterBridge({ children }: { children: ReactNode }) {
  return (
    <Router aroundNav={aroundNav} hrefs={linkAddress}>
      {children}
    </Router>
  );
}
