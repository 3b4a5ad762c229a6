// When patients' sessions end. A session opens the portal until `expiresAt`, 30 days after its last use. Its device gets alerts
// as long as its row is there: for a year after the last use, unless a sign-out, for example, deletes the row earlier.
import type { Platform } from "../../core/platform.ts";

const DAY = 24 * 60 * 60_000;
const OPENS_DAYS = 30;
const ALERTS_DAYS = 365;

/** The `expiresAt` of a session that is used now. */
export const opensUntil = ({ clock }: Platform): string =>
  new Date(clock.now() + OPENS_DAYS * DAY).toISOString();

/** Writes at most once a day. On a full disk this fails, but patients can still read everything. */
export function prolongSession(platform: Platform, sessionId: string, expiresAt: string): void {
  const { store } = platform;
  const next = opensUntil(platform);
  if (Date.parse(next) - Date.parse(expiresAt) < DAY) return;
  // Within the request's transaction, the failure would undo all of it.
  store.afterwards(() => {
    try {
      store.run("update portalSessions set expiresAt = ? where tokenHash = ?", next, sessionId);
    } catch (error) {
      console.error(error);
    }
  });
}

/** The patient has to sign in to the portal again on every device, and gets no pushes there until then. */
export function endPortalSessions({ store }: Platform, patientId: string): void {
  store.run(
    "delete from portalSessions where portalUserId in (select id from portalUsers where patientId = ?)",
    patientId,
  );
}

export function endUnusedSessions({ store, clock }: Platform): void {
  const usedYearAgo = new Date(clock.now() - (ALERTS_DAYS - OPENS_DAYS) * DAY).toISOString();
  store.run("delete from portalSessions where expiresAt <= ?", usedYearAgo);
}
