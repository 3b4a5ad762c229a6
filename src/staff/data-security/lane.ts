// What the device can do with a clinic's archive, which may have tens of gigabytes: the desktop app moves it in pieces and
// goes on after an interruption, a browser gets a zip file, and a phone-sized window neither.
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import { useDesktopShell } from "../../shell/bridges/desktop-shell.ts";

export type Lane = "desktop" | "browser" | "phone";

export function useLane(): Lane {
  const isDesktop = useDesktopShell();
  const { isPhone } = usePhoneTier();
  if (isDesktop) return "desktop";
  return isPhone ? "phone" : "browser";
}
