import type { PortalTexts } from "../dictionary/en.ts";

/** The text that says why a request before the sign-in failed. `refused`: the platform looked at what was typed. */
export function whyNotDone(
  reason: "network" | "rate_limited" | "full" | undefined,
  refused: keyof PortalTexts,
): keyof PortalTexts {
  if (reason === "network") return "bkErrNetwork";
  return reason === "rate_limited" ? "sManageLocked" : refused;
}
