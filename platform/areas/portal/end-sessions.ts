// When patients' sessions end. A session opens the portal until `expiresAt`, 30 days after its last use. Its device gets alerts
// for a year after the last use, and only while the session's row is there: whoever deletes the row ends both, and whoever
// only ends the way into the portal changes `expiresAt`.
import type { Platform } from "../../core/platform.ts";

const DAY = 24 * 60 * 60_000;
const OPENS_DAYS = 30;
const ALERTS_DAYS = 365;

/** The `expiresAt` of a session that is used now. */
export const opensUntil = ({ clock }: Platform): string =>
  new Date(clock.now() + OPENS_DAYS * DAY).toISOString();

/** The `expiresAt` of a session that was used a year ago. */
export const openedYearAgo = ({ clock }: Platform): string =>
  new Date(clock.now() - (ALERTS_DAYS - OPENS_DAYS) * DAY).toISOString();

/** The patient has to sign in to the portal again on every device, and gets no pushes there until then. */
export function endPortalSessions({ store }: Platform, patientId: string): void {
  store.run(
    "delete from portalSessions where portalUserId in (select id from portalUsers where patientId = ?)",
    patientId,
  );
}

export function endUnusedSessions(platform: Platform): void {
  platform.store.run("delete from portalSessions where expiresAt <= ?", openedYearAgo(platform));
}
