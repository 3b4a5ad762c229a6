// A cleared notification leaves the screen at once, and comes back if the server refuses to clear it.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import type { Notification } from "../../../data/records/alerts.ts";

type Screen = {
  db: Pick<ClinicData, "clearNotification">;
  removeNotifications: (ids: string[]) => void;
  restoreNotifications: (notifications: Notification[]) => void;
};

type Clearing = Screen & { n: Notification; onError: () => void };

export function clearNotificationOptimistic(clearing: Clearing): void {
  const { db, n, removeNotifications, restoreNotifications, onError } = clearing;
  removeNotifications([n.id]);
  db.clearNotification(n.id).catch(() => {
    restoreNotifications([n]);
    onError();
  });
}

/** Answers how many were not cleared. Those that the server doesn't know count too, but don't come back. */
export async function clearAllNotifications(screen: Screen, all: Notification[]): Promise<number> {
  const { db, removeNotifications, restoreNotifications } = screen;
  removeNotifications(all.map(({ id }) => id));
  const answers = await Promise.allSettled(all.map(({ id }) => db.clearNotification(id)));
  restoreNotifications(all.filter((_, i) => answers[i]?.status === "rejected"));
  return answers.filter((answer) => answer.status === "rejected" || !answer.value).length;
}
