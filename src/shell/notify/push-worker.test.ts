/*
 * Runs the push worker against a fake global scope, so its listeners can be called without a
 * browser. `startWorker` collects the listeners that `startPushWorker` adds, and its `push` and
 * `press` dispatch an event and wait for the work it started. The tests then look at what was
 * shown, which window was asked and which address was opened. The sign-out test also uses
 * `beginAlerts` and `endAlerts`, which share a faked cache storage with the worker.
 */
import { expect, test, vi } from "vitest";
import { type PressedAlert, type PushWorkerScope, startPushWorker } from "./push-worker.ts";
import { beginAlerts, endAlerts } from "./shown-alerts.ts";

const ORIGIN = "https://tavrin.example";

/**
 * Each path becomes an open window, in the order in which the worker will search them. With
 * `isLoaded` false the windows take the message but never answer, like an app that is still
 * starting.
 */
function startWorker(openPaths: string[] = [], isLoaded = true) {
  const windows = openPaths.map((path) => ({
    url: ORIGIN + path,
    focus: vi.fn(async () => {}),
    navigate: vi.fn(async (_url: string) => {}),
    postMessage: vi.fn((_message: PressedAlert, [port]: MessagePort[]) => {
      if (isLoaded) port?.postMessage("opened");
    }),
  }));
  const listeners = new Map<string, (event: never) => void>();
  const showNotification = vi.fn(async () => {});
  const openWindow = vi.fn(async () => {});
  startPushWorker({
    location: { origin: ORIGIN },
    registration: { showNotification },
    clients: { claim: async () => {}, matchAll: async () => windows, openWindow },
    skipWaiting: async () => {},
    addEventListener: (name, listener) => void listeners.set(name, listener),
  } satisfies PushWorkerScope);

  // Collects what the listener hands to `waitUntil` and waits for it, so assertions run after the
  // work is done. A press with a refused address hands over nothing, and the wait then ends at
  // once.
  async function dispatch(name: string, event: object) {
    const work: Promise<unknown>[] = [];
    const given = { ...event, waitUntil: (promise: Promise<unknown>) => work.push(promise) };
    listeners.get(name)?.(given as never);
    await Promise.all(work);
  }
  return {
    windows,
    openWindow,
    async push(data: unknown) {
      await dispatch("push", { data });
      // The latest call counts, so a worker that gets several pushes in one test returns the
      // newest alert each time.
      return showNotification.mock.lastCall as unknown as [string, Record<string, unknown>];
    },
    async press(url: unknown) {
      const close = vi.fn();
      await dispatch("notificationclick", { notification: { close, data: { url } } });
      // Holds for refused addresses too, because the worker closes the alert before it examines
      // where it leads.
      expect(close).toHaveBeenCalled();
    },
  };
}

/**
 * The round trip through text gives the worker only what JSON can carry, as a real push would.
 */
const json = (value: unknown) => ({ json: () => JSON.parse(JSON.stringify(value)) });

test("a push shows with its title, text and tag", async () => {
  const data = { title: "حجز جديد", body: "علي حسن", kind: "booking_requested", url: "/app", tag: "b1" };
  const [title, options] = await startWorker().push(json({ title: data.title, body: data.body, data }));
  expect(title).toBe("حجز جديد");
  expect(options).toEqual({
    body: "علي حسن",
    icon: "/icons/icon-192.png",
    badge: "/icons/icon-192.png",
    tag: "b1",
    renotify: true,
    data: { url: "/app", kind: "booking_requested" },
  });
});

test("a silent push makes no sound", async () => {
  // The title is only inside `data` here, which also covers the fallback for a message without one
  // of its own.
  const [, options] = await startWorker().push(json({ data: { title: "تنبيه", silent: true } }));
  expect(options.silent).toBe(true);
});

test("what arrives after its person has signed out says nothing of them, until somebody is registered again", async () => {
  const names = new Set<string>();
  // Must be in place before `endAlerts` runs. Only the names of the caches are kept, since
  // opening, finding and deleting them is what this test needs.
  vi.stubGlobal("caches", {
    open: async (name: string) => names.add(name),
    has: async (name: string) => names.has(name),
    delete: async (name: string) => names.delete(name),
  });
  const { push } = startWorker();
  const arrives = async (url: string) => {
    const [title, options] = await push(
      json({ data: { title: "علي حسن", body: "عندي ألم", url, tag: "q1" } }),
    );
    // Reduces an alert to its title, whether any of the message's text is left in its options, and
    // where it leads.
    return [title, JSON.stringify(options).includes("ألم"), options.data];
  };
  const whole = (url: string) => ["علي حسن", true, { url, kind: "notification" }];
  await endAlerts("staff");
  // The late alert leads to the first page of its side instead of "/app/chats", so even the
  // address says nothing about the message. The patients' alerts still arrive whole, because each
  // side is ended separately.
  expect(await arrives("/app/chats")).toEqual(["تافرين · Tavrin", false, { url: "/app" }]);
  expect(await arrives("/portal")).toEqual(whole("/portal"));
  await beginAlerts("staff", false);
  await endAlerts("portal");
  expect(await arrives("/app/chats")).toEqual(whole("/app/chats"));
  expect(await arrives("/portal")).toEqual(["تافرين · Tavrin", false, { url: "/portal" }]);
  vi.unstubAllGlobals();
});

// The array in the last row is an object to `fieldsOf`, but has no `title` field of its own, so
// its content is ignored like the number and the empty object beside it.
test.each([
  ["nothing", null],
  ["no JSON", { json: () => JSON.parse("<html>") }],
  ["null", json(null)],
  ["a text", json("hello")],
  ["fields of other kinds", json({ title: 5, body: {}, data: [{ title: "x" }] })],
])("a push that holds %s still shows an alert", async (_what, data) => {
  const [title, options] = await startWorker().push(data);
  expect(title).toBe("تافرين · Tavrin");
  expect(options.body).toContain("open the app");
  expect(options).not.toHaveProperty("renotify"); // browsers refuse it without a tag
});

test("a pressed alert opens in the window that shows the same part of the site, else in a new one", async () => {
  // The first part of the path decides: "portal" doesn't match "app", and of the two staff windows
  // the earlier one is taken. The pressed path also changes form, from "/app/profiles/p 1" to
  // "/app/profiles?id=p+1", before the window gets it.
  const worker = startWorker(["/portal", "/app/reservations", "/app"]);
  await worker.press("/app/profiles/p 1");
  const asked = worker.windows.map(({ postMessage }) => postMessage.mock.calls.map(([message]) => message));
  expect(asked).toEqual([[], [{ pressedAlert: "/app/profiles?id=p+1" }], []]);
  expect(worker.windows[1]?.focus).toHaveBeenCalled();
  expect(worker.windows[1]?.navigate).not.toHaveBeenCalled();
  expect(worker.openWindow).not.toHaveBeenCalled();

  const elsewhere = startWorker(["/site/services"]);
  await elsewhere.press("/app/profiles/p1");
  expect(elsewhere.openWindow).toHaveBeenCalledExactlyOnceWith(`${ORIGIN}/app/profiles?id=p1`);
});

test("a window whose app is still loading is led to the pressed alert's page", async () => {
  vi.useFakeTimers();
  const { windows, press } = startWorker(["/app"], false);
  for (const path of ["/app/chats", "/app"]) {
    // Not awaited yet, because the press waits for the worker's one-second limit, which passes
    // only when the fake timers run on the next line.
    const pressed = press(path);
    await vi.runAllTimersAsync();
    await pressed;
  }
  vi.useRealTimers();
  // One navigation from two presses: the fake window's address stays "/app", so the second press
  // already finds its page shown and leaves it alone.
  expect(windows[0]?.navigate).toHaveBeenCalledExactlyOnceWith(`${ORIGIN}/app/chats`);
});

// Two of these begin with a slash yet leave the site: URL parsing reads "//" as the start of a
// host, and treats a backslash like a slash in web addresses. The object shows that a value must
// be a string, not merely convertible to one.
test.each([
  "https://evil.example/",
  "//evil.example/app",
  "/\\evil.example",
  "javascript:alert(1)",
  "app",
  "",
  null,
  { toString: () => "/app" },
])("a pressed alert never opens %s", async (url) => {
  // A staff window is open so that an accepted address would show up as a message to it, not only
  // as a new window.
  const worker = startWorker(["/app/chats"]);
  await worker.press(url);
  expect(worker.openWindow).not.toHaveBeenCalled();
  expect(worker.windows[0]?.postMessage).not.toHaveBeenCalled();
});
