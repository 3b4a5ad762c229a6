import type { ProblemName } from "./SignInField.tsx";

/** The text that says why a request before the sign-in failed. `refused`: the platform looked at what was typed. */
export function whyNotDone(
  reason: "network" | "rate_limited" | "full" | undefined,
  refused: ProblemName,
): ProblemName {
  if (reason === "network") return "bkErrNetwork";
  if (reason === "full") return "full";
  return reason === "rate_limited" ? "sManageLocked" : refused;
}
