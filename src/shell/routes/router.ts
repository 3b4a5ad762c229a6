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
