import type { NotDone } from "../../data/api/portal/portal-data.ts";
import type { ProblemName } from "./SignInField.tsx";

/** The text that says why a request before the sign-in failed. `refused`: the platform looked at what was typed. */
export function whyNotDone(reason: NotDone["reason"], refused: ProblemName): ProblemName {
  if (reason === "network") return navigator.onLine ? "silent" : "bkErrNetwork";
  if (reason === "rate_limited") return "sManageLocked";
  return reason ?? refused;
}
