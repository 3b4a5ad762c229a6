import type { Notification } from "../../../records/alerts.ts";
import type { Id } from "../../../records/session.ts";
import { changeRecord } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type FlagArgs = [id: Id, flag?: boolean];

/** The three marks differ only in what they change; the server answers none of them with a record. */
const mark = (
  name: string,
  changes: (alert: Notification, flag: boolean, now: string, by: Id | null) => Partial<Notification>,
) => ({
  label: ([id]: FlagArgs) => `Notification ${name} · ${text(id).slice(0, 8)}`,

  async prepare([id, flag]: FlagArgs, { scope, session }: WriteContext) {
    const now = new Date().toISOString();
    const by = session?.clinician.id ?? null;
    return {
      result: undefined,
      change: () =>
        changeRecord<Notification>(scope, "getNotifications", id, (alert) => ({
          ...alert,
          ...changes(alert, Boolean(flag), now, by),
        })),
    };
  },
});

export const markNotificationRead = mark("read", (alert, _flag, now) => ({ readAt: alert.readAt || now }));

export const markNotificationDone = mark("done", (_alert, done, now, by) => ({
  doneAt: done ? now : null,
  doneBy: done ? by : null,
}));

export const markNotificationPinned = mark("pin", (_alert, pinned) => ({ pinned }));
