import type { Notification } from "../../data/records/alerts.ts";
import type { ClinicData } from "../../data/sources/clinic-data.ts";

type Clearing = {
  db: Pick<ClinicData, "clearNotification">;
  n: Notification;
  removeNotifications: (ids: string[]) => void;
  restoreNotifications: (notifications: Notification[]) => void;
  onError: () => void;
};

/** The notification leaves the screen at once, and comes back when the server would not have it cleared. */
export function clearNotificationOptimistic(clearing: Clearing): void {
  const { db, n, removeNotifications, restoreNotifications, onError } = clearing;
  removeNotifications([n.id]);
  db.clearNotification(n.id).catch(() => {
    restoreNotifications([n]);
    onError();
  });
}
