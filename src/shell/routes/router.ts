// How screens open other pages. `ShellRouterBridge` applies the route rules to every call.
import { useMemo } from "react";
import { useLocation } from "wouter";

export type ShellRouter = {
  /** The browser's history keeps `state` with the new entry. */
  push(href: string, state?: unknown): void;
  replace(href: string): void;
};

export function useShellRouter(): ShellRouter {
  const [, navigate] = useLocation();
  return useMemo(
    () => ({
      push: (href, state) => navigate(href, { state }),
      replace: (href) => navigate(href, { replace: true }),
    }),
    [navigate],
  );
}

/** The browser's history keeps this with a page that was opened from a list, one step after it. */
export const FROM_LIST = "from the list";

/**
 * Shows the list again. Where it can, it takes the same step as the phone's own back button, which then doesn't lead back
 * here. Otherwise `open` opens the list.
 */
export function backToList(open: () => void): void {
  if (window.history.state === FROM_LIST) window.history.back();
  else open();
}
