// Checks the passwords that people type. Each check is slow on purpose, so one network has only one done at a time:
// whoever sends hundreds at once keeps nobody elsewhere waiting.
import type { Platform } from "../core/platform.ts";
import { emailKey, findAccount } from "./accounts.ts";
import { isKnownAt, secondsToWait } from "./attempts.ts";
import { type CheckedPassword, checkPassword } from "./passwords.ts";

export type TriedPassword = CheckedPassword & {
  /** The hash with which the password was compared. */
  stored: string | undefined;
};

/**
 * Whole seconds until a password may be tried for this e-mail. Only wrong ones for their own account hold those who are known
 * in the network: a guest in the clinic's Wi-Fi could otherwise keep all its staff out.
 */
export function secondsToPassword(platform: Platform, email: string, network: string): number {
  const account = findAccount(platform, email);
  const isKnown = account !== undefined && isKnownAt(platform, account.id, network);
  return secondsToWait(platform, "sign-in", emailKey(email), network, isKnown);
}

/** The last check of each network that has any. */
const lastChecks = new Map<string, Promise<unknown>>();

/**
 * For a route's `prepare`. Null during a pause, which the route looks at once more, because others may have been wrong
 * meanwhile.
 */
export function tryPassword(
  platform: Platform,
  email: string,
  password: string,
  network: string,
): Promise<TriedPassword | null> {
  const tried = Promise.resolve(lastChecks.get(network)).then(async () => {
    if (secondsToPassword(platform, email, network)) return null;
    const stored = findAccount(platform, email)?.passwordHash;
    return { stored, ...(await checkPassword(stored, password)) };
  });
  const done = tried
    .catch(() => {})
    // During a pause the next ones are refused at once. Others get their turn in between.
    .then(() => new Promise(setImmediate))
    .finally(() => {
      if (lastChecks.get(network) === done) lastChecks.delete(network);
    });
  lastChecks.set(network, done);
  return tried;
}
