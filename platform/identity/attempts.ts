// Pauses after too many attempts, so that nobody can try out passwords and codes, or fill the appointment book.
import type { Platform } from "../core/platform.ts";
import { digest } from "./tokens.ts";

const windowMs = 10 * 60_000;

/** How many attempts are allowed within that time. */
const allowed = {
  "sign-in": 5,
  "e-mail question": 5,
  "one-time code": 5,
  "password reset": 5,
  "portal sign-in": 10,
  booking: 5,
};

type Kind = keyof typeof allowed;

/** Whole seconds until the next attempt is allowed; 0 when it is allowed now. */
export function secondsToWait({ store, clock, settings }: Platform, kind: Kind, subject: string): number {
  if (!settings.rateLimits) return 0;
  const latest = store.all<{ at: number }>(
    "select at from hostedAttempts where kind = ? and subject = ? and at > ? order by at desc limit ?",
    kind,
    digest(subject),
    clock.now() - windowMs,
    allowed[kind],
  );
  const first = latest[allowed[kind] - 1];
  return first ? Math.ceil((first.at + windowMs - clock.now()) / 1000) : 0;
}

/** Keeps only a digest of the subject, because people type passwords into e-mail fields by mistake. */
export function countAttempt({ store, clock }: Platform, kind: Kind, subject: string): void {
  const now = clock.now();
  store.run("delete from hostedAttempts where at <= ?", now - windowMs);
  store.run("insert into hostedAttempts (kind, subject, at) values (?, ?, ?)", kind, digest(subject), now);
}

export function forgetAttempts({ store }: Platform, kind: Kind, subject: string): void {
  store.run("delete from hostedAttempts where kind = ? and subject = ?", kind, digest(subject));
}

/** Starts the whole pause anew, for people who don't wait. */
export function prolongPause({ store, clock }: Platform, kind: Kind, subject: string): void {
  store.run(
    "update hostedAttempts set at = ? where kind = ? and subject = ?",
    clock.now(),
    kind,
    digest(subject),
  );
}
