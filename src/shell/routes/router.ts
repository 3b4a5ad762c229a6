// The in-app router as the screens use it. The route rules of the shell apply to every call, because
// `ShellRouterBridge` stands around every page.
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
