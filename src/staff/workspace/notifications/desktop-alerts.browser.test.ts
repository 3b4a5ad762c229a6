/*
 * Runs startDesktopAlerts in a page with fake timers and a desktop double, and checks which alerts
 * reach the double as polls, focus, a sign-out and failures follow one another. A typical test
 * sets the list that readNotifications gives, starts the alerts, lets the first poll settle, and
 * moves the clock 30 seconds for a further poll. `stop` holds the function from the latest start,
 * so that afterEach can end its timer and listeners.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installDesktop } from "../../../../doubles/desktop.ts";
import { OfflineReadUnavailableError } from "../../../data/offline/reads/read-signals.ts";
import type { Notification } from "../../../data/records/alerts.ts";
import { beginLeaving } from "../../../data/tables/leaving.ts";
import { DEFAULT_NOTIFICATION_PREFS } from "../../../data/tables/notify-detail.ts";
import { writeNotifyPrefs } from "../../../shell/notify/preferences.ts";
import { startDesktopAlerts } from "./desktop-alerts.ts";
import { notification } from "./notification-fixture.ts";

const readNotifications = vi.fn<() => Promise<Notification[]>>();
const openPage = vi.fn();
const log = vi.spyOn(console, "error");
const hasFocus = vi.spyOn(document, "hasFocus");
let stop = () => {};

const start = (personId = "s1") => {
  stop = startDesktopAlerts({ personId, readNotifications, openPage });
};
const raised = () => window.desktopDouble?.calls.map((call) => call.with);
/**
 * Counts from 08:10, so at(5) is 08:15. Two digits throughout keep the poll's string comparison of
 * times in time order.
 */
const at = (minute: number) => ({ createdAt: `2026-03-09T08:${10 + minute}:00.000Z` });

/** Runs the next poll, which reads this list. */
async function pollWith(list: Notification[]) {
  readNotifications.mockResolvedValue(list);
  await vi.advanceTimersByTimeAsync(30_000);
}

beforeEach(async () => {
  vi.useFakeTimers();
  installDesktop();
  document.documentElement.lang = "en";
  hasFocus.mockReturnValue(false);
  log.mockReset().mockImplementation(() => {});
  openPage.mockReset();
  readNotifications.mockReset().mockResolvedValue([notification("old", at(0))]);
});

afterEach(() => {
  // The interval belongs to the fake clock, so it has to be cleared before the real timers return.
  stop();
  vi.useRealTimers();
  localStorage.clear();
  delete window.TavrinDesktop;
  delete document.documentElement.dataset.shell;
});

test("the first poll raises no alert, and later ones raise one for new notifications, in the page's language", async () => {
  start();
  await vi.advanceTimersByTimeAsync(0);
  expect(readNotifications).toHaveBeenCalledOnce();
  const old = notification("old", at(0));
  const urgent = notification("urgent", { ...at(1), urgent: true });
  await pollWith([urgent, old]);
  await pollWith([urgent, old]);
  document.documentElement.lang = "ar";
  const two = [notification("c", at(3)), notification("b", at(2))];
  await pollWith([...two, urgent, old]);
  expect(raised()).toEqual([
    { title: "Urgent alert", body: "Open Tavrin to read it.", sound: true, url: "/app" },
    { title: "إشعارات جديدة", body: "لديك إشعاران جديدان.", sound: true, url: "/app" },
  ]);
});

test("where only the kind may show, an alert says which, and one message leads to its conversation", async () => {
  writeNotifyPrefs({ ...DEFAULT_NOTIFICATION_PREFS, detail: "brief" }, "s1");
  start();
  await vi.advanceTimersByTimeAsync(0);
  const chat = notification("chat", { ...at(1), type: "chat", toStaffId: "hala" });
  await pollWith([chat]);
  // `chat` was seen in the poll before, so the news are an arrival and a change. Their types
  // differ, which leaves the alert without a kind and with the plain address /app.
  await pollWith([notification("a", at(3)), notification("b", { ...at(2), type: "change" }), chat]);
  expect(raised()).toMatchObject([
    { title: "محادثة الفريق · Team chat", body: "", url: "/app/chats?thread=team:hala" },
    { title: "تنبيه · Alert", body: "", url: "/app" },
  ]);
});

test("a notification that came while the window was in front never raises an alert", async () => {
  start();
  await vi.advanceTimersByTimeAsync(0);
  hasFocus.mockReturnValue(true);
  const list = [notification("new", at(1)), notification("old", at(0))];
  await pollWith(list);
  hasFocus.mockReturnValue(false);
  // The poll in front already stored the id as seen, so being away later doesn't make it news.
  await pollWith(list);
  expect(raised()).toEqual([]);
});

test("a notification that comes during a sign-out raises no alert", async () => {
  vi.setSystemTime(0); // long before the other tests
  start();
  // Stops one second before the second poll. pollWith then goes to 59 seconds, past the poll at 30
  // but short of the one at 60, hence two reads.
  await vi.advanceTimersByTimeAsync(29_000);
  beginLeaving();
  await pollWith([notification("new", at(1)), notification("old", at(0))]);
  expect(readNotifications).toHaveBeenCalledTimes(2);
  expect(raised()).toEqual([]);
});

test("notifications that are read already, or older than the last list, raise no alert", async () => {
  const pinned = notification("pinned", { ...at(0), pinned: true });
  // The limit for the next poll is the last notification that isn't pinned: `c` at 08:15. Taken
  // from `pinned` it would be 08:10, and `older` at 08:11 would raise an alert. `own` at 08:16 is
  // past the limit and drops out only because it was read.
  readNotifications.mockResolvedValue([notification("c", at(5)), pinned]);
  start();
  await vi.advanceTimersByTimeAsync(0);
  const own = notification("own", { ...at(6), readAt: at(6).createdAt });
  await pollWith([own, notification("older", at(1)), pinned]);
  expect(raised()).toEqual([]);
});

test("polls when the window comes to the front, never twice at once, and no longer when it was stopped", async () => {
  let answer = (_: Notification[]) => {};
  readNotifications.mockImplementation(() => new Promise((resolve) => (answer = resolve)));
  start();
  window.dispatchEvent(new Event("focus"));
  // The focus event and the polls due at 30 and 60 seconds all find the first read unanswered and
  // return at once.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(readNotifications).toHaveBeenCalledOnce();
  answer([]);
  await vi.advanceTimersByTimeAsync(0);
  document.dispatchEvent(new Event("visibilitychange"));
  expect(readNotifications).toHaveBeenCalledTimes(2);

  stop();
  // This read was under way when the alerts were stopped; poll looks at `isOver` again after the
  // wait and drops the answer.
  answer([notification("new")]);
  window.dispatchEvent(new Event("focus"));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(readNotifications).toHaveBeenCalledTimes(2);
  expect(raised()).toEqual([]);
  expect(window.__tvrNotifyOpen).toBeUndefined();
});

test("goes on polling after a failure, and doesn't log a missing network", async () => {
  readNotifications.mockRejectedValue(new OfflineReadUnavailableError("getNotifications", null));
  start();
  await vi.advanceTimersByTimeAsync(0);
  expect(log).not.toHaveBeenCalled();
  const refusal = new Error("→ 500");
  readNotifications.mockRejectedValue(refusal);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(log).toHaveBeenCalledExactlyOnceWith("[notify] desktop feed poll failed", refusal);
  await pollWith([]);
  expect(readNotifications).toHaveBeenCalledTimes(3);
});

// Null means that openPage isn't called. /application begins with /app, so the prefix alone
// wouldn't refuse it; isShellRoute has to. The id in the path of a profile moves into the query,
// behind the parameter already there.
test.each([
  ["/app", "/app"],
  ["/app/chats?m=1", "/app/chats?m=1"],
  ["/app/profiles/p1?tab=2", "/app/profiles?tab=2&id=p1"],
  ["/login", null],
  ["/application", null],
  ["//elsewhere.example/app", null],
  ["https://elsewhere.example/app", null],
  ["javascript:alert(1)", null],
  [undefined, null],
])("an alert with the address %s opens %s", (address, page) => {
  start();
  window.__tvrNotifyOpen?.(address);
  expect(openPage.mock.calls).toEqual(page ? [[page]] : []);
});
