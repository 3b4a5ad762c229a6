// An address of the staff app may name another one in its parameter `offline`. The app then opens that one.
import { isStaffAppPath } from "../../../shell/boot/theme-mode.ts";
import { isShellRoute } from "../../../shell/routes/routes.ts";

const NAME = "offline";

/** The address of a staff screen, with query and fragment; null for any other address. */
export function offlineTarget(search: string): string | null {
  const target = new URLSearchParams(search).get(NAME);
  return target && isShellRoute(target) && isStaffAppPath(pathOf(target)) ? target : null;
}

export const pathOf = (address: string): string => address.replace(/[?#].*/s, "");

/** With its "?"; empty when no parameter is left. */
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
