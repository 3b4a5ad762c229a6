/*
 * Runs the web push functions in a simulated browser against a stubbed platform. A typical test
 * sets the permission, an existing subscription or the session, calls a function, and then
 * compares things that have to agree: the returned state, the endpoint that the push manager
 * holds, and the requests logged in `asked`. The browser is entered and the platform stubbed anew
 * before each test. Tests that stub the platform again drop the new log.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installPushService } from "../../../doubles/push-service.ts";
import { browser } from "./push-browser-fixture.ts";
import { readPushPromptDecision, recordPushPromptDecision } from "./push-decision.ts";
import { type Asked, stored, stubPlatform } from "./push-fixture.ts";
import { writePushNote } from "./push-owner.ts";
import { registerForSession } from "./push-registration.ts";
import {
  currentPushState,
  disableWebPush,
  enableWebPush,
  enableWebPushDetailed,
  pushFeatureFlagOn,
  reconcilePushSubscription,
} from "./web-push.ts";

// Without a key the functions stop at their first check, so this one setting is replaced and the
// others stay real. `-` and `_` exist only in the URL-safe alphabet, so a decoder for plain base64
// would not pass.
vi.mock(import("../../data/settings.ts"), async (original) => ({
  ...(await original()),
  WEB_PUSH_KEY: "AQID-_8",
}));

const { pushManager } = browser;
let asked: Asked[];

beforeEach(async () => {
  await browser.enter();
  asked = stubPlatform();
});

afterEach(() => {
  browser.leave();
  // The test of the installed apps sets this. Left in place, it would turn web push off for the
  // tests that follow.
  delete document.documentElement.dataset.shell;
});

const here = async () => (await pushManager.getSubscription())?.endpoint;
/**
 * One byte against the five of the configured key: `subscriptionKeyMatches` answers false by the
 * length alone, and the next renewal or press replaces this subscription.
 */
const subscribeUnderAnotherKey = () => pushManager.subscribe({ applicationServerKey: new Uint8Array([9]) });

test("turning web push on subscribes and registers the browser; turning it off undoes both", async () => {
  expect(await currentPushState()).toBe("default");
  expect(await enableWebPushDetailed("staff")).toEqual({ state: "subscribed", reason: "ok" });
  const subscription = await pushManager.getSubscription();
  expect([...new Uint8Array(subscription?.options.applicationServerKey as ArrayBuffer)]).toEqual([
    1, 2, 3, 251, 255,
  ]);
  const token = subscription?.endpoint;
  expect(asked).toMatchObject([
    { path: "/api/staff/push/register", body: { token, platform: "web", endpoint: subscription?.toJSON() } },
  ]);
  expect(await currentPushState("staff")).toBe("subscribed");
  // A patient who signs in here too isn't told that it gets theirs.
  expect(await currentPushState("portal")).toBe("default");

  expect(await disableWebPush("staff")).toBe("default");
  expect(await here()).toBeUndefined();
  expect(asked[1]?.body).toEqual({ token, disable: true });
  // With no subscription left, the second call returns before it reaches `disablePushToken`, so
  // the log stays at two requests.
  expect(await disableWebPush("staff")).toBe("default");
  expect(asked).toHaveLength(2);
});

// Both sides share the browser's one subscription: the portal finds it with a matching key and
// registers the same endpoint. Turning the portal off skips `unsubscribe` because staff have a
// session here, and only tells the platform.
test("a patient who turns alerts on and off again on the desk's browser leaves it those of the staff", async () => {
  localStorage.setItem("pp.session", "patient");
  await enableWebPush("staff");
  const subscription = await here();
  await enableWebPush("portal");
  expect([await currentPushState("portal"), await disableWebPush("portal")]).toEqual([
    "subscribed",
    "default",
  ]);
  expect(await currentPushState("portal")).toBe("default");
  await registerForSession("staff");
  // In a page that still offers it.
  await disableWebPush("portal");
  expect(await here()).toBe(subscription);
  // The second attempt to turn the portal off adds no request, since `mayHaveBrowser` already says
  // no for patients.
  expect(asked.map(({ path, body }) => [path.split("/")[2], body.disable])).toEqual([
    ["staff", undefined],
    ["portal", undefined],
    ["portal", true],
    ["staff", undefined],
  ]);
});

test("only the press with which staff turn alerts on asks the browser to keep their data: it may ask people", async () => {
  vi.spyOn(navigator.storage, "persisted").mockResolvedValue(false);
  const keep = vi.spyOn(navigator.storage, "persist").mockResolvedValue(true);
  await subscribeUnderAnotherKey();
  browser.permission = "granted";
  // A renewal goes straight to `subscribeAndRegister` and so passes by `keepData`, which
  // `enableWebPushDetailed` calls. The portal's press does get that far, but the check for staff
  // stops it.
  expect(await reconcilePushSubscription("staff")).toEqual({ outcome: "rotated" });
  localStorage.setItem("pp.session", "patient");
  await enableWebPush("portal");
  expect(keep).not.toHaveBeenCalled();
  await enableWebPush("staff");
  expect(keep).toHaveBeenCalledOnce();
});

test("a refused registration ends a new subscription, and keeps an older one", async () => {
  stubPlatform(() => new Response(null, { status: 500 }));
  const refused = { state: "error", reason: "register-failed", detail: "HTTP 500" };
  expect(await enableWebPushDetailed("staff")).toEqual(refused);
  expect(await here()).toBeUndefined();

  stubPlatform(() => Promise.reject(new TypeError("Failed to fetch")));
  expect(await enableWebPushDetailed("staff")).toMatchObject({ reason: "register-failed" });
  expect(await here()).toBeUndefined();

  stubPlatform(stored);
  await enableWebPush("staff");
  const older = await here();
  stubPlatform(() => new Response(null, { status: 500 }));
  // The key matches, so `isNew` is false and the failed registration leaves the subscription
  // alone. Ending it would cut off alerts that had worked.
  expect(await enableWebPushDetailed("staff")).toEqual(refused);
  expect(await here()).toBe(older);
});

// `permission-denied` comes with two states: `denied` when the person refuses, `error` when the
// request for permission itself throws.
test.each<[state: string, reason: string, choice: typeof browser.choose]>([
  ["default", "permission-undecided", async () => "default"],
  ["denied", "permission-denied", async () => "denied"],
  ["error", "permission-denied", () => Promise.reject(new Error("no dialog here"))],
])("without the permission nothing is subscribed: %s, %s", async (state, reason, choice) => {
  browser.choose = choice;
  expect(await enableWebPushDetailed("staff")).toMatchObject({ state, reason });
  expect(await here()).toBeUndefined();
  expect(asked).toEqual([]);
});

test("a refusal by the push service has its own reason", async () => {
  installPushService({ fails: "push service not available" });
  expect(await enableWebPushDetailed("staff")).toEqual({
    state: "error",
    reason: "subscribe-failed",
    detail: "AbortError: push service not available",
  });
});

test("when the platform's key has changed, the subscription is renewed once, even if two callers ask", async () => {
  const old = (await subscribeUnderAnotherKey()).endpoint;
  writePushNote({ surface: "portal" });
  expect(await reconcilePushSubscription("portal")).toEqual({ outcome: "skipped" });
  browser.permission = "granted";
  localStorage.setItem("pp.session", "patient");

  // Both calls may read the old key before either holds the lock. The first then replaces the
  // subscription; the second finds the new one in place, registers it again and has nothing to
  // disable. That gives two `rotated`, but a single request that disables the old endpoint.
  const renewals = await Promise.all([
    reconcilePushSubscription("portal"),
    reconcilePushSubscription("portal"),
  ]);
  expect(renewals).toEqual([{ outcome: "rotated" }, { outcome: "rotated" }]);
  const token = await here();
  expect(token).not.toBe(old);
  expect(new Set(asked.map(({ path }) => path))).toEqual(new Set(["/api/portal/push/register"]));
  expect(asked.filter(({ body }) => body.disable).map(({ body }) => body.token)).toEqual([old]);
  expect(asked.at(-1)?.body.token).toBe(token);
  expect(readPushPromptDecision()).toBe("allowed");
  expect(await reconcilePushSubscription("portal")).toEqual({ outcome: "unchanged" });
});

test("a renewal that the platform refuses says why, and the person can still be asked", async () => {
  await subscribeUnderAnotherKey();
  browser.permission = "granted";
  stubPlatform(() => new Response(null, { status: 503 }));
  expect(await reconcilePushSubscription("staff")).toEqual({
    outcome: "error",
    detail: "register-failed: HTTP 503",
  });
  // The decision is recorded only after a renewal has succeeded.
  expect(readPushPromptDecision()).toBeNull();
});

test("nobody waits longer than 15 seconds for a service worker", async () => {
  browser.permission = "granted";
  vi.spyOn(navigator.serviceWorker, "ready", "get").mockReturnValue(new Promise(() => {}));
  vi.useFakeTimers();
  const answers = Promise.all([
    currentPushState(),
    reconcilePushSubscription("staff"),
    disableWebPush("staff"),
  ]);
  // `disableWebPush` starts its timer only once it holds the lock. If the clock moved before all
  // three timers stood, that one would still be waiting after the 15 seconds.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(3));
  await vi.advanceTimersByTimeAsync(15_000);
  const detail = "Error: service worker not ready";
  // The same timeout ends in three ways: `currentPushState` takes it for no subscription, the
  // renewal passes the cause on, and turning off reports an error.
  expect(await answers).toEqual(["default", { outcome: "error", detail }, "error"]);
});

test("the installed apps have no web push, though their web view may offer it", async () => {
  document.documentElement.dataset.shell = "desktop";
  expect([pushFeatureFlagOn(), await currentPushState()]).toEqual([false, "hidden"]);
  expect(await enableWebPush("staff")).toBe("unsupported");
  expect(browser.permission).toBe("default");
});

test("a refused permission, an iPhone's browser and a browser without notifications each have their state", async () => {
  browser.permission = "denied";
  expect(await currentPushState()).toBe("denied");
  const agent = vi.spyOn(navigator, "userAgent", "get").mockReturnValue("Mozilla/5.0 (iPhone; …)");
  // The permission is still denied, but the check for an Apple device outside the home screen
  // comes first.
  expect(await currentPushState()).toBe("ios-install");
  agent.mockRestore();
  vi.stubGlobal("Notification", undefined);
  // The stub leaves the property on `window` with the value undefined, where an `in` check would
  // still find it. Stubbing comes first so that Vitest keeps the original to put back.
  Reflect.deleteProperty(window, "Notification");
  expect(await currentPushState()).toBe("unsupported");
});

test("a decision counts only for the push key under which it was made", () => {
  expect(readPushPromptDecision()).toBeNull();
  recordPushPromptDecision("asked");
  expect(readPushPromptDecision()).toBe("asked");
  localStorage.setItem("tvr_push_prompt_key", "00c0ffee");
  expect(readPushPromptDecision()).toBeNull();
  expect(localStorage.getItem("tvr_push_prompt_decision")).toBe("asked");

  // Older versions stored only the time, and no key.
  localStorage.clear();
  localStorage.setItem("tvr_push_prompt_dismissed_at", "1700000000000");
  expect(readPushPromptDecision()).toBe("dismissed");
  // Reading the old note has also stored the key, so this dismissal is tied to it from now on.
  expect(localStorage.getItem("tvr_push_prompt_key")).toMatch(/^[0-9a-f]{8}$/);
});
