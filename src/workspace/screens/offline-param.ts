// An address of the staff app may name another screen in its parameter `offline`: the app then opens that one.
import { isStaffAppPath } from "../../shell/boot/theme-mode.ts";
import { isShellRoute } from "../../shell/routes/routes.ts";

const NAME = "offline";

/** Its path, query and fragment. Whatever is no screen of the staff app is no target. */
export function offlineTarget(search: string): string | null {
  const target = new URLSearchParams(search).get(NAME);
  return target && isShellRoute(target) && isStaffAppPath(pathOf(target)) ? target : null;
}

export const pathOf = (address: string): string => address.replace(/[?#].*/s, "");

/** Begins with "?" unless nothing is left. */
export function withoutOfflineParam(search: string): string {
  const parameters = new URLSearchParams(search);
  parameters.delete(NAME);
  return parameters.size > 0 ? `?${parameters}` : "";
}

export function stripOfflineParam(): void {
  const { pathname, search, hash } = window.location;
  if (!new URLSearchParams(search).has(NAME)) return;
  history.replaceState(history.state, "", pathname + withoutOfflineParam(search) + hash);
}
