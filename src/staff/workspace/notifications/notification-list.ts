// The signed-in person's notifications as the screens show them. A change shows at once, before the server has
// answered. The server sends the newest ones, and older ones a page at a time.
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isSame } from "../../../data/is-same.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { encodeCursor } from "../../../data/requests/staff-pages.ts";
import { newestAnswer } from "../../../kit/newest-answer.ts";
import {
  answered,
  layOver,
  type PendingChange,
  type PendingChanges,
  settled,
} from "../../../kit/pending-changes.ts";
import { createStore } from "../../../kit/store.ts";
import { withSame } from "../reads/use-same.ts";

type Source = Pick<ClinicData, "getNotifications" | "listNotificationsPage">;

type Shown = {
  notifications: Notification[];
  /** The server may have older ones than the list. */
  hasOlderNotifications: boolean;
  /** False until the list was read once. */
  isKnown: boolean;
  /** The last read failed: what shows may be old, and there may be others. */
  hasFailed: boolean;
};

/** The server sends this many of the newest, and after them older ones that are pinned. If it sends fewer, there are no others. */
const NEWEST = 200;

export function notificationStore(db: Source) {
  const shown = createStore<Shown>({
    notifications: [],
    hasOlderNotifications: false,
    isKnown: false,
    hasFailed: false,
  });
  const show = (next: Shown) => {
    if (!isSame(next, shown.read())) shown.write(next);
  };
  return { shown, ...notificationList(db, show) };
}

export function notificationList(db: Source, onShow: (shown: Shown) => void) {
  /** What the server has, as far as is known. Changes that it has not answered yet are in `changes` only. */
  let known: Notification[] = [];
  let isKnown = false;
  let hasFailed = false;
  /** The list has no gap from the newest down to this one. Null when it has no older ones to load. */
  let end: Notification | null = null;
  let changes: PendingChanges<Notification> = [];
  let savedChanges = 0;
  /** Hidden until they are restored, because a later answer may still contain them. */
  const removed = new Set<string>();
  let notifications: Notification[] = [];
  const askForNewest = newestAnswer();

  function show(next: Notification[]): void {
    known = next;
    const rows = layOver(known, changes).filter(({ id }) => !removed.has(id));
    // The row of an unchanged notification doesn't render, nor the reply being written there.
    notifications = withSame(notifications, rows);
    onShow({ notifications, hasOlderNotifications: end !== null, isKnown, hasFailed });
  }

  /** Known notifications that the answer lacks were cleared elsewhere, unless they are older than its newest ones. */
  function joinNewest(told: Notification[]): Notification[] {
    const last = told.slice(0, NEWEST).at(-1);
    if (!last || told.length < NEWEST) {
      end = null;
      return told;
    }
    const ids = new Set(told.map(({ id }) => id));
    const older = known.filter((n) => isOlder(n, last) && !ids.has(n.id));
    // If all known ones are older than the newest, there may be others in between.
    const isApart = known.every((n) => isOlder(n, last));
    if (isApart || older.length === 0) end = last;
    return isApart ? told : withAdded(told, older);
  }

  function noteFailure(error: unknown): never {
    hasFailed = true;
    show(known);
    throw error;
  }

  async function readNotifications(): Promise<Notification[]> {
    let before: number;
    let newest: { value: Notification[] } | null;
    do {
      before = savedChanges;
      const told = db.getNotifications();
      newest = await askForNewest("newest", () => told).catch(noteFailure);
      // A newer read decides what shows. This one still gives its own answer, or fails.
      if (!newest) return told;
      // If a change was saved meanwhile, the answer may be from before it, and would undo it.
    } while (savedChanges !== before);
    isKnown = true;
    hasFailed = false;
    show(joinNewest(newest.value));
    return newest.value;
  }

  async function loadOlderNotifications(): Promise<void> {
    const from = end;
    if (!from) return;
    const page = await db.listNotificationsPage(encodeCursor({ created_at: from.createdAt, id: from.id }));
    // The newest were read in the meantime, and the list now ends elsewhere.
    if (end?.id !== from.id) return loadOlderNotifications();
    end = page.nextCursor === null ? null : (page.items.at(-1) ?? null);
    show(withAdded(known, page.items));
  }

  function restoreNotifications(added: Notification[]): void {
    if (added.length === 0) return;
    for (const { id } of added) removed.delete(id);
    show(withAdded(known, added));
  }

  async function patchNotification(
    change: PendingChange<Notification>,
    saved: Promise<unknown>,
  ): Promise<void> {
    changes = [...changes, change];
    show(known);
    const answer = await saved.then(
      () => ({}),
      () => null,
    );
    if (answer) savedChanges += 1;
    const { done, waiting } = settled(answered(changes, change, answer));
    changes = waiting;
    show(layOver(known, done));
  }

  return {
    /** Answers the newest as the server sent them. Fails when they can't be read. */
    readNotifications,
    /** Never fails: a list that can't be read stays as it is. */
    refreshNotifications: (): Promise<void> =>
      readNotifications().then(
        () => {},
        () => {},
      ),
    /** Fails when they can't be read. */
    loadOlderNotifications,
    /** If `saved` fails, this change is taken back, and no other. */
    patchNotifications(
      ids: string[],
      patch: Partial<Notification>,
      saved: Promise<unknown> = Promise.resolve(),
    ): void {
      for (const id of ids) void patchNotification({ id, patch, isSaved: false }, saved);
    },
    removeNotifications(ids: string[]): void {
      for (const id of ids) removed.add(id);
      show(known);
    },
    restoreNotifications,
    appendNotifications: restoreNotifications,
  };
}

/** The server's order, in which the id decides between notifications of the same moment. */
const isOlder = (a: Notification, b: Notification) =>
  a.createdAt < b.createdAt || (a.createdAt === b.createdAt && a.id < b.id);

export const newestFirst = (a: Notification, b: Notification) =>
  Number(a.createdAt < b.createdAt) - Number(a.createdAt > b.createdAt);

/** Newest first. Those that are already in the list stay as they are. */
function withAdded(list: Notification[], added: Notification[]): Notification[] {
  const all = new Map(list.map((n) => [n.id, n]));
  for (const n of added) if (!all.has(n.id)) all.set(n.id, n);
  return [...all.values()].sort(newestFirst);
}
