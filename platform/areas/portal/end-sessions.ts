import type { Platform } from "../../core/platform.ts";

/** The patient has to sign in to the portal again on every device, and gets no pushes there until then. */
export function endPortalSessions({ store }: Platform, patientId: string): void {
  store.run(
    "delete from portalSessions where portalUserId in (select id from portalUsers where patientId = ?)",
    patientId,
  );
}
