// The signed-in person's notifications as the screens show them. A screen changes the list first and tells the
// server then. The server tells the newest ones, and older ones a page at a time.
import type { ClinicData } from "../../data/clinic-data/clinic-data.ts";
import type { Notification } from "../../data/records/alerts.ts";
import { encodeCursor } from "../../data/requests/staff-pages.ts";
import { optimisticList } from "../../kit/optimistic-list.ts";
import { createStore } from "../../kit/store.ts";

type Source = Pick<ClinicData, "getNotifications" | "listNotificationsPage">;

type Shown = {
  notifications: Notification[];
  /** The server may have older ones than the list. */
  hasOlderNotifications: boolean;
  /** False until the list was read once. */
  isKnown: boolean;
};

/** So many the server tells at most when it is asked for the newest; fewer are all there are. */
const NEWEST = 200;

export function notificationStore(db: Source) {
  const shown = createStore<Shown>({ notifications: [], hasOlderNotifications: false, isKnown: false });
  return { shown, ...notificationList(db, shown.write) };
}

export function notificationList(db: Source, onShow: (shown: Shown) => void) {
  /** From the newest down to this one nothing is left out, and the server may have older ones. */
  let end: Notification | null = null;
  /** Hidden until they are put back: any answer may be from before the server has cleared them. */
  const removed = new Set<string>();
  let isKnown = false;
  const list = optimisticList<Notification>((rows) =>
    onShow({
      notifications: rows.filter(({ id }) => !removed.has(id)),
      hasOlderNotifications: end !== null,
      isKnown,
    }),
  );

  /** What is missing in the answer was cleared elsewhere, or is older than all that it tells. */
  function joinNewest(known: Notification[], told: Notification[]): Notification[] {
    isKnown = true;
    const last = told.at(-1);
    if (!last || told.length < NEWEST) {
      end = null;
      return told;
    }
    const ids = new Set(told.map(({ id }) => id));
    const older = known.filter((n) => isOlder(n, last) && !ids.has(n.id));
    // When all that is known lies further down, there may be others between.
    const isApart = older.length === known.length;
    if (isApart || older.length === 0) end = last;
    return isApart ? told : [...told, ...older];
  }

  async function readNotifications(): Promise<Notification[]> {
    let told: Notification[] = [];
    const read = async () => {
      told = await db.getNotifications();
      return told;
    };
    await list.load("newest", read, joinNewest);
    return told;
  }

  async function loadOlderNotifications(): Promise<void> {
    const from = end;
    if (!from) return;
    const page = await db.listNotificationsPage(encodeCursor({ created_at: from.createdAt, id: from.id }));
    // The newest were read meanwhile, and the list now ends elsewhere.
    if (end?.id !== from.id) return loadOlderNotifications();
    end = page.nextCursor === null ? null : (page.items.at(-1) ?? null);
    list.setRows((known) => withAdded(known, page.items));
  }

  function restoreNotifications(added: Notification[]): void {
    if (added.length === 0) return;
    for (const { id } of added) removed.delete(id);
    list.setRows((known) => withAdded(known, added));
  }

  return {
    /** What the server tells. Fails when the list can't be read. */
    readNotifications,
    /** A list that can't be read stays as it is. */
    refreshNotifications: (): Promise<void> =>
      readNotifications().then(
        () => {},
        () => {},
      ),
    /** Fails when they can't be read. */
    loadOlderNotifications,
    /** When `saved` fails, the change is taken back, and no other. */
    patchNotifications(
      ids: string[],
      patch: Partial<Notification>,
      saved: Promise<unknown> = Promise.resolve(),
    ): void {
      const send = () => saved.then(() => ({}));
      for (const id of ids) list.change(id, patch, send).catch(() => {});
    },
    removeNotifications(ids: string[]): void {
      for (const id of ids) removed.add(id);
      list.setRows((known) => known);
    },
    restoreNotifications,
    appendNotifications: restoreNotifications,
  };
}

/** The server's own order, also of those that came at the same moment. */
const isOlder = (a: Notification, b: Notification) =>
  a.createdAt < b.createdAt || (a.createdAt === b.createdAt && a.id < b.id);

export const newestFirst = (a: Notification, b: Notification) =>
  Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt);

/** Newest first. What is already there stays as it is. */
function withAdded(list: Notification[], added: Notification[]): Notification[] {
  const all = new Map(list.map((n) => [n.id, n]));
  for (const n of added) if (!all.has(n.id)) all.set(n.id, n);
  return [...all.values()].sort(newestFirst);
}
