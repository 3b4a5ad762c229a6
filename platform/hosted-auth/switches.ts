// What tests and `npm run code` do with an account without signing in to it.
import type { Platform } from "../core/platform.ts";
import { endSessions, findAccount } from "../identity/accounts.ts";
import { codeOfStep, secondsLeft, stepAt } from "./totp.ts";

/** The code that the account's authenticator app shows now; null without an account or a verified second factor. */
export function presentCode(
  { store, clock }: Pick<Platform, "store" | "clock">,
  email: string,
): { code: string; seconds: number } | null {
  const factor = store.get<{ secret: string }>(
    "select secret from hostedFactors where userId = ? and verified = 1 order by rowid",
    findAccount({ store }, email)?.id ?? "",
  );
  const now = clock.now();
  return factor ? { code: codeOfStep(factor.secret, stepAt(now)), seconds: secondsLeft(now) } : null;
}

/** The account's access tokens count as expired; its sessions can still be refreshed. False without an account. */
export function expireTokens(platform: Platform, email: string): boolean {
  const account = findAccount(platform, email);
  if (!account) return false;
  platform.store.run("update hostedSessions set generation = generation + 1 where userId = ?", account.id);
  return true;
}

/** Ends the account's sessions for good. False without an account. */
export function revokeSessions(platform: Platform, email: string): boolean {
  const account = findAccount(platform, email);
  if (!account) return false;
  endSessions(platform, account.id);
  return true;
}
