// How screens open other pages. `ShellRouterBridge` applies the route rules to every call.
import { useMemo } from "react";
import { useLocation } from "wouter";

export type ShellRouter = {
  push(href: string): void;
  replace(href: string): void;
};

export function useShellRouter(): ShellRouter {
  const [, navigate] = useLocation();
  return useMemo(
    () => ({
      push: (href) => navigate(href),
      replace: (href) => navigate(href, { replace: true }),
    }),
    [navigate],
  );
}
