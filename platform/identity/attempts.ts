// Pauses after too many attempts, so that nobody can try out passwords and codes, or fill the appointment book. Most
// count for the network they come from: otherwise a stranger could keep somebody out by trying for them. Attempts later
// than now don't count: the machine's clock was ahead.
import type { Platform } from "../core/platform.ts";
import { textDigest } from "./tokens.ts";

const MINUTE = 60_000;

/**
 * How many attempts are allowed, within ten minutes unless it says otherwise: for one subject, and for all that are tried from
 * one network.
 */
const allowed = {
  "sign-in": { each: 5, together: 100 },
  "e-mail question": { each: 5, together: 100 },
  "password reset": { each: 5, together: 100 },
  "portal sign-in": { each: 10, together: 60 },
  "forgotten username": { each: 5, together: 5, minutes: 60 },
  // These count from everywhere. Whoever is asked for a code has given the right password.
  "one-time code": { each: 5 },
  booking: { each: 5 },
  question: { each: 20 },
  // No wrong attempts: one is kept for each network in which an account was signed in, for 90 days.
  "signed in": { each: 1, minutes: 90 * 24 * 60 },
} satisfies Record<string, Limits>;

type Limits = { each: number; together?: number; minutes?: number };

type Kind = keyof typeof allowed;

const windowOf = (kind: Kind) => ((allowed[kind] as Limits).minutes ?? 10) * MINUTE;

/**
 * Whole seconds until the next attempt is allowed; 0 when it is allowed now. Given a network, only attempts from there
 * count: those at this subject, and all of this kind together, which hold nobody who `isKnownThere`.
 */
export function secondsToWait(
  { store, clock, settings }: Platform,
  kind: Kind,
  subjects: string | string[],
  network?: string,
  isKnownThere = false,
): number {
  if (!settings.rateLimits) return 0;
  const { each, together = 0 }: Limits = allowed[kind];
  const now = clock.now();
  const pauseOf = (subject: string, limit: number) => {
    const latest = store.all<{ at: number }>(
      `select at from hostedAttempts where kind = ? and subject = ? and network = ? and at > ? and at <= ?
       order by at desc limit ?`,
      kind,
      textDigest(subject),
      keptNetwork(network),
      now - windowOf(kind),
      now,
      limit,
    );
    const first = latest[limit - 1];
    return first ? Math.ceil((first.at + windowOf(kind) - now) / 1000) : 0;
  };
  const pauses = [subjects].flat().map((subject) => pauseOf(subject, each));
  if (network !== undefined && !isKnownThere) pauses.push(pauseOf(network, together));
  return Math.max(...pauses);
}

/** Keeps only a digest of the subject, because people type passwords into e-mail fields by mistake. */
export function countAttempt(
  { store, clock }: Platform,
  kind: Kind,
  subjects: string | string[],
  network?: string,
): void {
  const now = clock.now();
  // In one statement, SQLite may look through all attempts of this kind.
  store.run("delete from hostedAttempts where kind = ? and at <= ?", kind, now - windowOf(kind));
  store.run("delete from hostedAttempts where kind = ? and at > ?", kind, now);
  // The network is a subject of its own, whatever is tried from there.
  const { together }: Limits = allowed[kind];
  for (const subject of [subjects, together ? (network ?? []) : []].flat()) {
    const attempt = { kind, subject: textDigest(subject), network: keptNetwork(network), at: now };
    store.insert("hostedAttempts", attempt);
  }
}

const keptNetwork = (network?: string) => (network === undefined ? "" : textDigest(network));

/** Whoever was signed in within a network lately is known there. */
export function noteSignIn(platform: Platform, userId: string, network: string): void {
  platform.store.run(
    "delete from hostedAttempts where kind = 'signed in' and subject = ? and network = ?",
    textDigest(userId),
    keptNetwork(network),
  );
  countAttempt(platform, "signed in", userId, network);
}

export const isKnownAt = (platform: Platform, userId: string, network: string): boolean =>
  secondsToWait(platform, "signed in", userId, network) > 0;

/** From all networks. */
export function forgetAttempts({ store }: Platform, kind: Kind, subject: string): void {
  store.run("delete from hostedAttempts where kind = ? and subject = ?", kind, textDigest(subject));
}

/** Starts the whole pause anew, for people who don't wait. */
export function prolongPause({ store, clock }: Platform, kind: Kind, subject: string): void {
  store.run(
    "update hostedAttempts set at = ? where kind = ? and subject = ?",
    clock.now(),
    kind,
    textDigest(subject),
  );
}
