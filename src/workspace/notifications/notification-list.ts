// The signed-in person's notifications as the screens show them. A screen changes the list first and tells the
// server then; only reading the list again asks the server.
import { type SetStateAction, useState } from "react";
import type { Notification } from "../../data/records/alerts.ts";
import type { ClinicData } from "../../data/sources/clinic-data.ts";

type Source = Pick<ClinicData, "getNotifications">;

/** The functions stay the same as long as the component is there. */
export function useNotificationList(db: Source) {
  const [notifications, setNotifications] = useState<Notification[]>([]);
  const [operations] = useState(() => listOperations(db, setNotifications));
  return { notifications, ...operations };
}

export function listOperations(db: Source, set: (next: SetStateAction<Notification[]>) => void) {
  let changes = 0;
  const change = (next: SetStateAction<Notification[]>) => {
    changes += 1;
    set(next);
  };

  async function readNotifications(): Promise<Notification[]> {
    const before = changes;
    const list = await db.getNotifications();
    // the answer may be from before the change, and would bring back what has just been cleared
    if (changes !== before) return readNotifications();
    change(list);
    return list;
  }

  const restoreNotifications = (added: Notification[]) => {
    if (added.length > 0) change((list) => withAdded(list, added));
  };

  return {
    /** Fails when the list can't be read. */
    readNotifications,
    /** A list that can't be read stays as it is. */
    refreshNotifications: (): Promise<void> =>
      readNotifications().then(
        () => {},
        () => {},
      ),
    patchNotifications: (ids: string[], patch: Partial<Notification>) =>
      change((list) => list.map((n) => (ids.includes(n.id) ? { ...n, ...patch } : n))),
    removeNotifications: (ids: string[]) => change((list) => list.filter(({ id }) => !ids.includes(id))),
    restoreNotifications,
    appendNotifications: restoreNotifications,
  };
}

/** Newest first. What is already there stays as it is. */
function withAdded(list: Notification[], added: Notification[]): Notification[] {
  const all = new Map(list.map((n) => [n.id, n]));
  for (const n of added) if (!all.has(n.id)) all.set(n.id, n);
  return [...all.values()].sort(
    (a, b) => Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt),
  );
}
