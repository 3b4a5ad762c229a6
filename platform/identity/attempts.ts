// Pauses after too many attempts, so that nobody can try out passwords and codes, or fill the appointment book.
import type { Platform } from "../core/platform.ts";
import { digest } from "./tokens.ts";

const MINUTE = 60_000;

/** How many attempts are allowed within how many minutes. */
const limits = {
  "sign-in": { attempts: 5, minutes: 10 },
  "e-mail question": { attempts: 5, minutes: 10 },
  "one-time code": { attempts: 5, minutes: 10 },
  "password reset": { attempts: 5, minutes: 10 },
  "portal sign-in": { attempts: 10, minutes: 10 },
  booking: { attempts: 5, minutes: 10 },
  // All patients in a clinic's Wi-Fi share an address, and so do many people with the same mobile carrier.
  "visitors' bookings from a network": { attempts: 20, minutes: 24 * 60 },
  "patients' bookings from a network": { attempts: 60, minutes: 24 * 60 },
};

type Kind = keyof typeof limits;

/** Whole seconds until the next attempt is allowed; 0 when it is allowed now. */
export function secondsToWait({ store, clock, settings }: Platform, kind: Kind, subject: string): number {
  if (!settings.rateLimits) return 0;
  const { attempts, minutes } = limits[kind];
  const latest = store.all<{ at: number }>(
    "select at from hostedAttempts where kind = ? and subject = ? and at > ? order by at desc limit ?",
    kind,
    digest(subject),
    clock.now() - minutes * MINUTE,
    attempts,
  );
  const first = latest[attempts - 1];
  return first ? Math.ceil((first.at + minutes * MINUTE - clock.now()) / 1000) : 0;
}

/** Keeps only a digest of the subject, because people type passwords into e-mail fields by mistake. */
export function countAttempt({ store, clock }: Platform, kind: Kind, subject: string): void {
  const now = clock.now();
  store.run(
    "delete from hostedAttempts where kind = ? and at <= ?",
    kind,
    now - limits[kind].minutes * MINUTE,
  );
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
