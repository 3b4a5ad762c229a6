/*
 * Plays a phone's push events against the real setup code and checks three sides: the requests to
 * the server, the calls to the phone's plugins and the page that a tap opens. Before each test the
 * device is cleared and the list of requests starts anew. The phone double records the calls and
 * also emits events as the system would. The first test is one long story whose steps build on
 * each other, so its counts and indexes include everything that happened earlier in it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installPhone, type PhoneOptions } from "../../../doubles/phone.ts";
import { setShellNavigate } from "../../data/requests/session-hooks.ts";
import { DEFAULT_NOTIFICATION_PREFS } from "../../data/tables/notify-detail.ts";
import { NOTIFY_CHANNELS } from "./channels.ts";
import { maybeRegisterPush, setupNativePush } from "./native-push.ts";
import { writeNotifyPrefs } from "./preferences.ts";
import { type Asked, clearDevice, openPath, signIn, stubPlatform } from "./push-fixture.ts";
import { releasePushDevice } from "./push-owner.ts";
import { nativePushToken } from "./push-registration.ts";

/**
 * The tests change the address of the page they run in, so it is put back after each one.
 */
const here = location.href;
let asked: Asked[];

const calls = (call: string) =>
  (window.phoneDouble?.calls ?? []).filter((made) => made.call === call).map((made) => made.with);

beforeEach(async () => {
  await clearDevice();
  asked = stubPlatform();
});

afterEach(() => {
  openPath(here);
  vi.unstubAllGlobals();
  setShellNavigate(null);
  delete window.TavrinPhone;
});

test("the phone is set up once, and gets the alerts of the person who signs in", async () => {
  installPhone();
  const brief = { ...DEFAULT_NOTIFICATION_PREFS, sound: false, detail: "brief" } as const;
  // Preferences are kept for each person. The two sets differ, which lets the later steps tell
  // whose were used.
  writeNotifyPrefs(brief, "seat of dentist");
  writeNotifyPrefs(DEFAULT_NOTIFICATION_PREFS, "seat of reception");
  const message = {
    title: "علي حسن",
    body: "عندي ألم",
    data: { kind: "patient_message", url: "/app/chats" },
  };
  const receive = () => window.phoneDouble?.emit("push.received", message);

  openPath("/login");
  maybeRegisterPush();
  // Before anybody signs in, the login page must not touch the phone at all, not even to ask for
  // its permission state.
  expect(window.phoneDouble?.calls).toEqual([]);
  expect(nativePushToken()).toBeNull();

  signIn("dentist");
  openPath("/app");
  // Called twice on purpose: the exact list below allows only one registration.
  maybeRegisterPush();
  maybeRegisterPush();
  const phone = { token: "phone-token", platform: "android" };
  await vi.waitFor(() =>
    expect(asked).toEqual([
      { path: "/api/staff/push/register", method: "POST", body: { ...phone, prefs: brief, detail: "brief" } },
    ]),
  );
  expect(nativePushToken()).toBe("phone-token");
  receive();
  await vi.waitFor(() => expect(calls("localAlerts.show")).toHaveLength(1));
  // "brief" replaces the name and the message with the kind of alert. Sound is off and vibration
  // on, so it goes to the channel that only vibrates.
  expect(calls("localAlerts.show")[0]).toMatchObject({
    title: "ردّ مراجع · Patient message",
    body: "",
    channelId: NOTIFY_CHANNELS.vibrateOnly,
    extra: { url: "/app/chats" },
  });

  // The kind is a general one here, so the title has to come from the news field.
  const data = { kind: "notification", news: "booking_moved" };
  window.phoneDouble?.emit("push.received", { title: "…", data });
  await vi.waitFor(() => expect(calls("localAlerts.show")).toHaveLength(2));
  expect(calls("localAlerts.show")[1]).toMatchObject({ title: "تغيّر الموعد · Appointment moved" });

  // Signing out disables the token on the server and takes the alerts already shown for the staff
  // pages off the phone.
  await releasePushDevice("staff");
  expect(asked[1]?.body).toEqual({ token: "phone-token", disable: true });
  expect(calls("push.removeShown")).toEqual([{ below: "/app" }]);
  // This push was on its way when the dentist signed out.
  receive();

  signIn("reception");
  maybeRegisterPush();
  await vi.waitFor(() => expect(asked).toHaveLength(3));
  expect(asked[2]?.body).toEqual({ ...phone, prefs: DEFAULT_NOTIFICATION_PREFS, detail: "full" });
  receive();
  // The count is three and not four: the push that arrived while nobody was signed in was never
  // shown.
  await vi.waitFor(() => expect(calls("localAlerts.show")).toHaveLength(3));
  expect(calls("localAlerts.show")[2]).toMatchObject({ title: "علي حسن" });
  // The second person reuses the phone's token. Only the server is told again, now with the
  // preferences of the reception.
  expect(calls("push.register")).toHaveLength(1);
});

test("an empty alert has the product's name as its title, and a tap opens the alert's page", async () => {
  installPhone();
  signIn("dentist");
  openPath("/app");
  await setupNativePush();
  await vi.waitFor(() => expect(asked).toHaveLength(1));
  window.phoneDouble?.emit("push.received", {});
  await vi.waitFor(() => expect(calls("localAlerts.show")[0]).toMatchObject({ title: "تافرين", extra: {} }));

  const go = vi.fn();
  setShellNavigate(go);
  window.phoneDouble?.emit("push.tapped", { data: { url: "/app/profiles/p7" } });
  // A tapped push carries its address in data, a tapped local alert in extra. Both have to lead to
  // the page.
  window.phoneDouble?.emit("localAlerts.tapped", { extra: { url: "/app/chats" } });
  window.phoneDouble?.emit("push.tapped", {});
  // The tap without an address adds no third entry, and the profile's path is turned into the form
  // with a query.
  expect(go.mock.calls).toEqual([["/app/profiles?id=p7"], ["/app/chats"]]);
});

// Nothing is awaited here, so the tap has to reach the navigation within the same turn. Nobody
// signs in either, and the phone is not registered for pushes.
test("a tap on an alert that starts the app opens the alert's page", () => {
  installPhone();
  const go = vi.fn();
  setShellNavigate(go);
  openPath("/go");
  maybeRegisterPush();
  window.phoneDouble?.emit("push.tapped", { data: { url: "/app/profiles/p7" } });
  expect(go.mock.calls).toEqual([["/app/profiles?id=p7"]]);
  expect(calls("push.register")).toEqual([]);
});

/**
 * The phone has no answer yet, so the setup has to ask. In the first row the double's own reply to
 * that request stands.
 */
const undecided = { "push.permission": { gives: { receive: "prompt-with-rationale" } } };
test.each<[string, PhoneOptions, registers: number]>([
  ["the person allows", { answers: undecided }, 1],
  [
    "the person refuses",
    { answers: { ...undecided, "push.requestPermission": { gives: { receive: "denied" } } } },
    0,
  ],
  ["the person refused before", { answers: { "push.permission": { gives: { receive: "denied" } } } }, 0],
  ["has no pushes", { without: ["push"] }, 0],
  ["has no alerts of its own", { without: ["localAlerts"] }, 1],
])("a phone that %s", async (_, phone, registers) => {
  installPhone(phone);
  await setupNativePush();
  // The setup must also finish without an error where registering is impossible. Missing local
  // alerts don't prevent it, but a refusal or a missing push plugin does.
  expect(calls("push.register")).toHaveLength(registers);
});
