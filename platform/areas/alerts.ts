// What the staff are alerted to. An alert is one row for its whole audience: done and closed hold for everybody,
// read, pinned and dismissed for each viewer alone.
import type { Notification } from "../../src/data/records/alerts.ts";
import type { Area, Platform } from "../core/platform.ts";

export type NewAlert = Pick<Notification, "type" | "body" | "ref" | "toStaffId" | "audience"> & {
  /** The audience "some". */
  recipients?: string[];
  urgent?: boolean;
};

export const alerts: Area = {
  name: "alerts",
  tables: `
    create table if not exists alerts (
      id text primary key, clinicId text not null, type text not null, body text not null, ref text not null,
      toStaffId text not null, audience text not null, recipients json not null, urgent boolean not null,
      createdAt text not null, doneAt text, doneBy text, closedAt text,
      causedBy text
    );
    create index if not exists alertsOfClinic on alerts (clinicId, createdAt, id);
    create index if not exists alertsByRef on alerts (ref);
    create table if not exists alertMarks (
      alertId text not null references alerts (id), seatId text not null references seats (id),
      readAt text, pinned boolean not null default false, dismissedAt text,
      primary key (alertId, seatId)
    ) without rowid;
  `,
};

/** `causedBy` is the seat of the person whose act it was: he sees only his own chats and notes, as read. */
export function raiseAlert(
  { store, clock }: Platform,
  clinicId: string,
  causedBy: string | null,
  { recipients = [], urgent = false, ...alert }: NewAlert,
): void {
  store.insert("alerts", {
    ...alert,
    id: crypto.randomUUID(),
    clinicId,
    recipients,
    urgent,
    createdAt: clock.iso(),
    causedBy,
  });
}

/** Whose matter an unassigned or web booking is. */
export function ownerOf({ store }: Platform, clinicId: string): string {
  const owner = store.get<{ id: string }>(
    "select id from seats where clinicId = ? and isOwner and archivedAt is null order by seatOrder",
    clinicId,
  );
  if (!owner) throw new Error(`clinic ${clinicId} has no owner`);
  return owner.id;
}
