/*
 * Drives notificationList against a fake server that answers from `kept` as it is at the time of
 * the call, and follows what the list reports through `shown` and `hasOlder`. Tests change `kept`
 * to play what happens on the server, and hand in promises that they settle themselves to put
 * answers and changes in a chosen order. Each test starts with a, b and c already read.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { NotificationPage } from "../../../data/api/clinic/alerts.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { clearNotificationOptimistic } from "./clear-notification.ts";
import { notification } from "./notification-fixture.ts";
import { notificationList, notificationStore } from "./notification-list.ts";

const at = (hour: number) => ({ createdAt: `2026-03-09T0${hour}:00:00.000Z` });
const [a, b, c] = [notification("a", at(9)), notification("b", at(8)), notification("c", at(7))];

let shown: Notification[];
let hasOlder: boolean;
/** What the server has, newest first. */
let kept: Notification[];

/** Answers as the server does, with what it has at that time. */
const db = {
  getNotifications: vi.fn<() => Promise<Notification[]>>(),
  listNotificationsPage: vi.fn(async (cursor: string): Promise<NotificationPage> => {
    // The cursor is base64 of a time and an id. Comparing both strictly leaves out the row it
    // names, but not an older-ranked one of the same moment.
    const [createdAt = "", id = ""] = atob(cursor).split("|");
    const older = kept.filter((n) => n.createdAt < createdAt || (n.createdAt === createdAt && n.id < id));
    // The list looks only at whether `nextCursor` is null and builds its next cursor from the
    // page's last row, so "more" is never decoded.
    return { items: older.slice(0, 50), nextCursor: older.length > 50 ? "more" : null };
  }),
  clearNotification: vi.fn<() => Promise<Notification | null>>(),
};
let list: ReturnType<typeof notificationList>;

beforeEach(async () => {
  kept = [a, b, c];
  db.getNotifications.mockReset().mockImplementation(async () => kept.filter((n, i) => i < 200 || n.pinned));
  list = notificationList(db, (next) => {
    shown = next.notifications;
    hasOlder = next.hasOlderNotifications;
  });
  await list.refreshNotifications();
});

/** Always two of them have the same time. */
const many = (count: number, from = 0) =>
  Array.from({ length: count }, (_, i) => {
    // Counts down from 9999, so the ids keep four digits and sort as text like their numbers.
    // n9999 and n9998 both halve to 4999 and share a millisecond, which leaves the order between
    // them to the id.
    const place = 9999 - from - i;
    return notification(`n${place}`, {
      createdAt: new Date(Date.UTC(2026, 5, 1) + Math.floor(place / 2)).toISOString(),
    });
  });
const ids = (rows: Notification[]) => rows.map(({ id }) => id);

async function loadAll() {
  while (hasOlder) await list.loadOlderNotifications();
}

test("a restored notification returns to its place by time, and none is there twice", () => {
  list.removeNotifications(["b"]);
  expect(shown).toEqual([a, c]);
  // Removing only hid `b`, so both are still known, and the known row wins: the body "older" is
  // dropped.
  list.restoreNotifications([b, { ...a, body: "older" }]);
  expect(shown).toEqual([a, b, c]);
});

test("a removed notification stays hidden when the list is read again, until it is restored", async () => {
  const before = Promise.withResolvers<Notification[]>();
  db.getNotifications.mockReturnValueOnce(before.promise);
  const read = list.readNotifications();
  list.removeNotifications(["a"]);
  before.resolve([a, b, c]);
  expect(await read).toEqual([a, b, c]);
  expect(shown).toEqual([b, c]);
  // The server has not cleared it yet.
  await list.refreshNotifications();
  expect(shown).toEqual([b, c]);
  list.restoreNotifications([a]);
  expect(shown).toEqual([a, b, c]);
});

test("a read that fails after a newer one has begun doesn't answer an empty list", async () => {
  const [older, newer] = [Promise.withResolvers<Notification[]>(), Promise.withResolvers<Notification[]>()];
  db.getNotifications.mockReturnValueOnce(older.promise).mockReturnValueOnce(newer.promise);
  const reads = [list.readNotifications(), list.readNotifications()];
  older.reject(new Error("→ 500"));
  await expect(reads[0]).rejects.toThrow("→ 500");
  newer.resolve([a]);
  expect(await reads[1]).toEqual([a]);
  expect(shown).toEqual([a]);
});

test("reading the list again changes only what is new", async () => {
  // Each read gives new objects, so a row that is identical afterwards was kept by the list.
  db.getNotifications.mockImplementation(async () => structuredClone(kept));
  const { shown, refreshNotifications } = notificationStore(db);
  await refreshNotifications();
  const before = shown.read();
  const onChange = vi.fn();
  shown.subscribe(onChange);
  await refreshNotifications();
  expect(onChange).not.toHaveBeenCalled();
  kept = [a, { ...b, pinned: true }, c];
  await refreshNotifications();
  const isKept = shown.read().notifications.map((n, at) => n === before.notifications[at]);
  expect(isKept).toEqual([true, false, true]);
});

test("reading the list doesn't undo a change that is being saved, and a refusal undoes only its own fields", async () => {
  const read = Promise.withResolvers<void>();
  const pin = Promise.withResolvers<void>();
  list.patchNotifications(["a"], { readAt: "now" }, read.promise);
  list.patchNotifications(["a"], { pinned: true }, pin.promise);
  await list.refreshNotifications();
  expect(shown[0]).toEqual({ ...a, readAt: "now", pinned: true });
  read.reject(new Error("→ 500"));
  await expect.poll(() => shown[0]).toEqual({ ...a, pinned: true });

  // This answer is from before the pin was saved.
  const before = Promise.withResolvers<Notification[]>();
  db.getNotifications.mockReturnValueOnce(before.promise);
  const refreshed = list.refreshNotifications();
  // The count of saved changes goes from 0 to 1 while the read waits, so its answer without the
  // pin is dropped and the list asks once more. The second answer comes from `kept`, which
  // therefore has to be set before `before` resolves.
  pin.resolve();
  await pin.promise;
  kept = [{ ...a, pinned: true }, b, c];
  before.resolve([a, b, c]);
  await refreshed;
  expect(shown).toEqual(kept);
});

test("older notifications stay when the newest are read again, and loading all of them skips and repeats none", async () => {
  const all = many(450);
  kept = all.slice(3);
  await list.refreshNotifications();
  await list.loadOlderNotifications();
  expect(shown).toHaveLength(250);
  // Three are new, one was cleared on another device.
  kept = all.filter((_, i) => i !== 7);
  await list.refreshNotifications();
  // 250 were loaded, 3 came and 1 was cleared, which makes 252. The 52 older than the newest 200
  // are kept from before.
  expect(ids(shown)).toEqual(ids(kept.slice(0, 252)));
  await loadAll();
  await list.refreshNotifications();
  expect(ids(shown)).toEqual(ids(kept));
  expect(hasOlder).toBe(false);
});

test("a pinned notification stays however many newer ones come, and those in between can still be loaded", async () => {
  const all = many(700);
  const pinned = { ...(all[690] as Notification), pinned: true };
  all[690] = pinned;
  // From 400 to 390 the answers overlap. From 390 to 0 they don't: the known ones are all older
  // than the 200th, so only what the server sent is kept, and loading goes on from the 200th, not
  // from the pinned one.
  for (const newer of [400, 390, 0]) {
    kept = all.slice(newer);
    await list.refreshNotifications();
    expect(shown.at(-1)).toEqual(pinned);
  }
  expect(ids(shown)).toEqual(ids([...all.slice(0, 200), pinned]));
  await loadAll();
  expect(ids(shown)).toEqual(ids(all));
});

test("a refused change is taken back from an older notification too, after the newest were read again", async () => {
  kept = many(230);
  await list.refreshNotifications();
  await loadAll();
  const pin = Promise.withResolvers<void>();
  // n9770 is the last of 230 and outside the newest 200, so no refresh replaces it. A pin written
  // into the known row would outlast the refusal; it is held apart as a pending change.
  list.patchNotifications(["n9999", "n9770"], { pinned: true }, pin.promise);
  await list.refreshNotifications();
  const pinned = () => ids(shown.filter((n) => n.pinned));
  expect(pinned()).toEqual(["n9999", "n9770"]);
  pin.reject(new Error("→ 500"));
  await expect.poll(pinned).toEqual([]);
  expect(shown).toEqual(kept);
});

test("when more new ones have come than the server sends at once, those in between can be loaded", async () => {
  const all = many(700);
  kept = all.slice(300);
  await list.refreshNotifications();
  await list.loadOlderNotifications();
  const late = Promise.withResolvers<NotificationPage>();
  db.listNotificationsPage.mockReturnValueOnce(late.promise);
  const page = list.loadOlderNotifications();
  kept = all;
  await list.refreshNotifications();
  // This page follows the 250th row of the former list, but the refresh moved the end to the new
  // 200th. The page is dropped and the next 50 are loaded from there, 250 in all.
  late.resolve({ items: all.slice(550, 600), nextCursor: "more" });
  await page;
  expect(ids(shown)).toEqual(ids(all.slice(0, 250)));
  await loadAll();
  expect(ids(shown)).toEqual(ids(all));
});

test("restoring an old notification doesn't keep the ones in between from being loaded", async () => {
  const all = many(700);
  kept = all.slice(300);
  await list.refreshNotifications();
  const back = kept.slice(0, 1);
  list.removeNotifications(ids(back));
  kept = all;
  await list.refreshNotifications();
  // The list has no gap down to all[199]. Restoring all[300] leaves that end alone, so loading
  // starts at all[200].
  list.restoreNotifications(back);
  expect(ids(shown)).toEqual(ids([...all.slice(0, 200), ...back]));
  await loadAll();
  expect(ids(shown)).toEqual(ids(all));
});

test("older notifications can be loaded after all shown ones were removed", async () => {
  kept = many(230);
  await list.refreshNotifications();
  // The place to load from is held apart from the visible rows, so hiding all 200 leaves it at the
  // 200th.
  list.removeNotifications(ids(kept.slice(0, 200)));
  expect([shown.length, hasOlder]).toEqual([0, true]);
  await list.loadOlderNotifications();
  expect(ids(shown)).toEqual(ids(kept.slice(200)));
});

test.each([
  ["clears", () => Promise.resolve(a), [b, c], 0],
  ["no longer knows", () => Promise.resolve(null), [b, c], 0],
  ["refuses to clear", () => Promise.reject(new Error("→ 500")), [a, b, c], 1],
])("clearing a notification that the server %s", async (_what, answer, left, complaints) => {
  db.clearNotification.mockImplementation(answer);
  const onError = vi.fn();
  clearNotificationOptimistic({ db, n: a, onError, ...list });
  // `a` is hidden before the server has answered. The timeout then lets the answer take effect,
  // which brings `a` back only on a refusal.
  expect(shown).toEqual([b, c]);
  await new Promise((done) => setTimeout(done));
  expect(shown).toEqual(left);
  expect(onError).toHaveBeenCalledTimes(complaints);
});
