/*
 * Shows a mark on a notification in the kept answers of getNotifications. Each mark returns only
 * the fields it changes, and the shared builder lays them over the alert with the given id, taking
 * time and person from the write's context.
 */
import type { Notification } from "../../../records/alerts.ts";
import type { Id, Iso } from "../../../records/session.ts";
import { changedRecord } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

/**
 * A missing flag counts as false, so marking done without one clears doneAt and doneBy.
 */
type FlagArgs = [id: Id, flag?: boolean];

/** The three marks differ only in what they change; the server answers none of them with a record. */
const mark = (
  name: string,
  marked: (alert: Notification, flag: boolean, at: Iso, by: Id | null) => Partial<Notification>,
) => ({
  label: ([id]: FlagArgs) => `Notification ${name} · ${text(id).slice(0, 8)}`,

  changes: ([id, flag]: FlagArgs, { session, at }: WriteContext) => [
    changedRecord<Notification>("getNotifications", id, (alert) => ({
      ...alert,
      ...marked(alert, Boolean(flag), at, session?.clinician.id ?? null),
    })),
  ],

  answer: () => undefined,
});

/**
 * The first reading wins: read at 09:00 and marked again at 10:00, it keeps 09:00.
 */
export const markNotificationRead = mark("read", (alert, _flag, at) => ({ readAt: alert.readAt || at }));

export const markNotificationDone = mark("done", (_alert, done, at, by) => ({
  doneAt: done ? at : null,
  doneBy: done ? by : null,
}));

export const markNotificationPinned = mark("pin", (_alert, pinned) => ({ pinned }));
