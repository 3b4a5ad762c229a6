/*
 * Checks when a browser is registered for pushes, for whom, and what a sign-out or a change of
 * person does to the registration and to the alerts on display. A faked service worker supplies
 * the subscription and the list of alerts, while `stubPlatform` records the requests and decides
 * the answers. Most assertions therefore read the recorded requests in the order they were sent.
 * The page's path matters as well, because `registerForSession` takes the surface from it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DEFAULT_NOTIFICATION_PREFS } from "../../data/tables/notify-detail.ts";
import { writeNotifyPrefs } from "./preferences.ts";
import { clearDevice, openPath, signIn, stored, stubPlatform } from "./push-fixture.ts";
import { forgetPushSession, releasePushDevice } from "./push-owner.ts";
import {
  registerForSession,
  registerPushToken,
  syncNotifyDetailToServer,
  syncNotifyPrefsToServer,
} from "./push-registration.ts";
import { beginAlerts } from "./shown-alerts.ts";

/**
 * Kept before a test changes the path, so that `afterEach` can put the test page's own address
 * back.
 */
const here = location.href;
/**
 * The subscription's address doubles as the device's token, because `browserDevice` copies
 * `endpoint` into `token`. That is why the expected bodies hold it twice.
 */
const token = "https://push.example/1";
const json = { endpoint: token, expirationTime: null, keys: { p256dh: "p", auth: "a" } };
/**
 * Differs from the defaults in `detail` too, so a body with "private" can't have come from the
 * default preferences, which say "full".
 */
const quiet = { ...DEFAULT_NOTIFICATION_PREFS, sound: false, detail: "private" } as const;

/** The pages that the alerts open which this browser shows. */
let shown: string[];

function subscribed(is: boolean) {
  const subscription = is ? { endpoint: token, toJSON: () => json } : null;
  // Replaces the array instead of changing it, so a test can assign the same list to `shown` again
  // after alerts were closed. Alerts with the same address go together.
  const close = (url: string) => () => {
    shown = shown.filter((other) => other !== url);
  };
  const worker = {
    pushManager: { getSubscription: async () => subscription },
    // Built from `shown` at each call, so a test can change the displayed alerts without faking
    // the worker again.
    getNotifications: async () => shown.map((url) => ({ data: { url }, close: close(url) })),
  };
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(
    worker as unknown as ServiceWorkerRegistration,
  );
}

// The fake worker has to be set up for each test, because `afterEach` restores the mocks. The path
// is one of the staff's, so tests about patients open another first.
beforeEach(async () => {
  await clearDevice();
  openPath("/app");
  shown = [];
  subscribed(true);
});

afterEach(() => {
  openPath(here);
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test("a subscribed browser is registered once for each session, with that person's preferences", async () => {
  const asked = stubPlatform();
  writeNotifyPrefs(quiet, "seat of dentist");
  writeNotifyPrefs(DEFAULT_NOTIFICATION_PREFS, "seat of reception");
  // Nobody is signed in yet, so there is no session and the call returns before any request.
  await registerForSession();
  expect(asked).toEqual([]);

  signIn("dentist");
  // The second of the two simultaneous calls finds its session and token in `registering` and
  // returns. The later call is stopped by the note that the successful answer left. One request
  // remains from three calls.
  await Promise.all([registerForSession(), registerForSession()]);
  await registerForSession();
  const device = { token, platform: "web", endpoint: json };
  expect(asked.map(({ body }) => body)).toEqual([{ ...device, prefs: quiet, detail: "private" }]);

  // The dentist's session ran out, without a sign-out.
  signIn("reception");
  await registerForSession();
  expect(asked[1]?.body).toEqual({ ...device, prefs: DEFAULT_NOTIFICATION_PREFS, detail: "full" });

  await releasePushDevice("staff");
  // Releasing again sends nothing, as only one `disable` request is found after the two
  // registrations.
  await releasePushDevice("staff");
  expect(asked.slice(2).map(({ body }) => body)).toEqual([{ token, disable: true }]);
  // The receptionist's session still works for a moment.
  await registerForSession().catch(() => {});
  expect(asked).toHaveLength(3);
  // Signing in makes a new session, which is no longer the one noted as left, so the same person
  // can be registered again.
  signIn("reception");
  await registerForSession();
  expect(asked).toHaveLength(4);
});

test("a patient who signs in again is registered again", async () => {
  const asked = stubPlatform();
  localStorage.setItem("pp.session", "patient");
  const openPages = async () => {
    for (const path of ["/portal", "/portal/login", "/portal", "/portal/find"]) {
      openPath(path);
      await registerForSession();
    }
  };
  await openPages();
  // The session's text stays "patient" throughout; only forgetting the noted session makes the
  // second round send a request. Within a round, the four paths cause just one.
  forgetPushSession();
  await openPages();
  expect(asked.map(({ path }) => path)).toEqual(Array(2).fill("/api/portal/push/register"));
});

test("a patient who signs in on the desk's browser takes its alerts over only by turning them on", async () => {
  const asked = stubPlatform();
  signIn("reception");
  await registerForSession();
  localStorage.setItem("pp.session", "patient");
  forgetPushSession();
  openPath("/portal");
  await registerForSession();
  // The browser still belongs to the staff, so `deviceFor` finds no device for the portal. Neither
  // the preferences nor the release below reach the server.
  expect(await syncNotifyPrefsToServer("portal", quiet)).toBe("no-row");
  await releasePushDevice("portal");
  expect(asked.map(({ path }) => path)).toEqual(["/api/staff/push/register"]);

  // Stands for the patient turning alerts on. The direct call doesn't go through `deviceFor`,
  // whose ownership check would have stopped it, and it notes the portal as the new surface.
  await registerPushToken("portal", { token, platform: "web", endpoint: json });
  await releasePushDevice("portal");
  localStorage.setItem("pp.session", "next patient");
  await registerForSession();
  openPath("/app");
  await registerForSession();
  // A body without `disable` is a registration. The next patient is missing from the list, since
  // the release didn't leave the browser to the portal, whereas the staff's page registers it
  // again.
  expect(asked.slice(1).map(({ path, body }) => [path, body.disable])).toEqual([
    ["/api/portal/push/register", undefined],
    ["/api/portal/push/register", true],
    ["/api/staff/push/register", undefined],
  ]);
});

test("a sign-out takes only that side's alerts off the browser, also without a network", async () => {
  // Every request fails, so the alerts can only disappear through work done in the browser itself.
  stubPlatform(() => Promise.reject(new TypeError("no network")));
  signIn("dentist");
  localStorage.setItem("pp.session", "patient");
  const all = ["/app/chats?thread=all", "/portal", "/app"];
  shown = all;
  await releasePushDevice("staff");
  expect(shown).toEqual(["/portal"]);
  shown = all;
  await releasePushDevice("portal");
  expect(shown).toEqual(["/app/chats?thread=all", "/app"]);
});

test("alerts of somebody whose session ended without a sign-out go when another person signs in", async () => {
  stubPlatform(() => {
    // Adding the alert while the request is being answered proves the order in
    // `registerPushToken`: old alerts are closed before the request. Closing them afterwards would
    // take this new one away too.
    shown = [...shown, "/app/first"]; // the clinic had news at once
    return stored();
  });
  await beginAlerts("staff", false); // the test before has ended with a sign-out
  signIn("dentist");
  await registerForSession();
  // Set after the first registration, which discards the alert that its request had added. The
  // dentist then signs in again as the same person, so nothing is closed and "/app/first" is
  // appended.
  shown = ["/app/chats", "/portal"];
  signIn("dentist");
  await registerForSession();
  expect(shown).toEqual(["/app/chats", "/portal", "/app/first"]);
  signIn("reception");
  await registerForSession();
  // The change of person closes "/app/chats" and the earlier "/app/first", but not the patient's
  // "/portal". The "/app/first" listed here is the new one from reception's own request.
  expect(shown).toEqual(["/portal", "/app/first"]);
});

test("a registration that failed is tried again with the next page", async () => {
  signIn("dentist");
  stubPlatform(() => Promise.reject(new TypeError("no network")));
  await expect(registerForSession()).rejects.toThrow("did not reach");
  // Unlike a lost connection, an error status doesn't make the call reject. It isn't noted as a
  // registration either, so the next call sends a request again.
  stubPlatform(() => new Response(null, { status: 503 }));
  await registerForSession();
  const asked = stubPlatform();
  await registerForSession();
  expect(asked).toHaveLength(1);
});

test("a sign-out doesn't wait for a server that doesn't answer, and sends it nothing later", async () => {
  signIn("dentist");
  const answered = Promise.withResolvers<Response>();
  const asked = stubPlatform(() => answered.promise);
  const registration = registerForSession();
  // The sign-out must begin while the request is under way; without this wait it could come before
  // anything was sent.
  await vi.waitFor(() => expect(asked).toHaveLength(1));

  const tooLate = new AbortController();
  const release = releasePushDevice("staff", tooLate.signal);
  tooLate.abort();
  await release;
  signIn("reception");
  // The dentist's answer arrives when reception is already signed in. `registerPushToken` kept the
  // session it started with, so this answer can't make reception count as registered, and the
  // second request is still sent.
  answered.resolve(stored());
  await registration;
  await registerForSession();
  expect(asked.map(({ body }) => body.disable)).toEqual([undefined, undefined]);
});

// The status counts before the content: the answer with 500 confirms both fields and is still
// "failed". With a good status, only a confirmation that is exactly `true` gives "sent", so a
// `false`, a missing field or a page of HTML gives "not-stored".
test.each<[string, () => Response | Promise<Response>]>([
  ["sent", stored],
  ["not-stored", () => Response.json({ prefsPersisted: false })],
  ["not-stored", () => new Response("<html>")],
  ["failed", () => Response.json({ prefsPersisted: true, detailPersisted: true }, { status: 500 })],
  ["failed", () => Promise.reject(new TypeError("no network"))],
])("preferences are reported as %s when the server's answer says so", async (word, answer) => {
  signIn("dentist");
  vi.spyOn(console, "error").mockReturnValue();
  const asked = stubPlatform(answer);
  expect(await syncNotifyPrefsToServer("staff", quiet)).toBe(word);
  expect(await syncNotifyDetailToServer("staff", "brief")).toBe(word);
  // Preferences travel as a whole new registration, with `detail` repeated beside them, while a
  // change of detail alone is a PATCH with just the token and the level.
  expect(asked[0]?.body).toMatchObject({ token, prefs: quiet, detail: "private" });
  expect(asked[1]).toEqual({
    path: "/api/staff/push/register",
    method: "PATCH",
    body: { token, detail: "brief" },
  });
});

test("a device that is not registered sends no preferences", async () => {
  signIn("dentist");
  // Replaces the subscription from `beforeEach` with none, so both calls end at the missing device
  // before a request is made.
  subscribed(false);
  const asked = stubPlatform();
  expect(await syncNotifyPrefsToServer("staff", quiet)).toBe("no-row");
  expect(await syncNotifyDetailToServer("staff", "brief")).toBe("no-row");
  expect(asked).toEqual([]);
});
