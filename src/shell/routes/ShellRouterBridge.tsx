// Applies the route rules to every navigation and every link, because it stands around every page. A path that is not a
// page of the app opens on the web site, and the app stays on its page.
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
    // The browser's history refuses an address of another site.
    openExternalUrl(href);
  }
};

/** The `href` of a link, which the browser shows, copies and opens in a new tab. */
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
