// Which shell the page runs in, for updates, Google sign-in and alerts. It also looks for the bridges on the window,
// because a shell may set `data-shell` late.
import { nativeShellPlugins } from "./phone-shell.ts";

export type Shell = "web" | "phone" | "desktop";

export function detectShell(): Shell {
  if (typeof document === "undefined") return "web";
  const stamp = document.documentElement.dataset.shell;
  if (stamp === "desktop" || window.TavrinDesktop || window.__TAVRIN_DESKTOP__) return "desktop";
  return stamp === "phone" || nativeShellPlugins() ? "phone" : "web";
}
