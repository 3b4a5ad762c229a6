/*
 * Runs alerts through the real delivery code for the browser, the Windows app and Android, and
 * compares both the reported result and what reached the platform. The browser's Notification is
 * replaced by a class that records into a shared mock, and the phone by a double that lists its
 * calls. Cleanup after each test removes the shells, so a test starts as a plain browser unless it
 * installs something. The Android channels are the exception: channels.ts remembers for the whole
 * file that they are made, so the test of their creation has to come before those that deliver to
 * a phone.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installPhone, type PhoneOptions } from "../../../doubles/phone.ts";
import { DEFAULT_NOTIFICATION_PREFS, type NotifyPrefs } from "../../data/tables/notify-detail.ts";
import { deliverAndroidLocalNotification } from "./android-alerts.ts";
import { notificationCapability } from "./capability.ts";
import { ensureAndroidChannels, NOTIFY_CHANNELS, notificationChannelIdFor } from "./channels.ts";
import { deliverLocalNotification } from "./local-alerts.ts";

const root = document.documentElement;
const alert = {
  title: "علي حسن",
  body: "طلب حجزاً يوم الأحد",
  url: "/app",
  pushKind: "booking_requested",
} as const;
/**
 * The defaults have popup, sound and vibration on, so a test names only what it turns off.
 */
const prefs = (changes: Partial<NotifyPrefs> = {}) => ({ ...DEFAULT_NOTIFICATION_PREFS, ...changes });
const shown = vi.fn();
let permission: NotificationPermission;

/**
 * Gives the arguments of each recorded call in order, or an empty list when no phone is installed.
 */
function asked(call: string) {
  return (window.phoneDouble?.calls ?? []).filter((made) => made.call === call).map((made) => made.with);
}

beforeEach(() => {
  permission = "granted";
  class PageNotification {
    /**
     * A getter, so that a test can change the permission after the class has been put in place.
     */
    static get permission() {
      return permission;
    }
    constructor(title: string, options: NotificationOptions) {
      shown({ title, ...options });
    }
  }
  vi.stubGlobal("Notification", PageNotification);
  // Without a registration the alert falls through to the page's own Notification, which is the
  // class above.
  vi.spyOn(navigator.serviceWorker, "getRegistration").mockResolvedValue(undefined);
  vi.spyOn(navigator, "vibrate").mockReturnValue(true);
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  shown.mockReset();
  delete window.TavrinPhone;
  delete window.TavrinDesktop;
  delete root.dataset.shell;
});

test("a browser shows the alert through its service worker, or from the page where there is none", async () => {
  const result = await deliverLocalNotification(alert, { prefs: prefs() });
  expect(result).toEqual({
    delivered: true,
    via: "webpush",
    reason: "ok",
    sound: true,
    vibrate: [90, 60, 90],
  });
  // The alert has neither tag nor kind, so the tag is built from the fallback word "notification".
  // The pushKind plays no part in it.
  expect(shown).toHaveBeenCalledWith({
    title: alert.title,
    body: alert.body,
    icon: "/icons/icon-192.png",
    badge: "/icons/icon-192.png",
    tag: "tvr-notification",
    silent: false,
    data: { url: "/app", kind: "notification" },
    vibrate: [90, 60, 90],
  });

  const showNotification = vi.fn();
  const worker = { showNotification } as unknown as ServiceWorkerRegistration;
  vi.mocked(navigator.serviceWorker.getRegistration).mockResolvedValue(worker);
  await deliverLocalNotification(alert, { prefs: prefs({ sound: false }) });
  // Still one call, from the first alert: the second went through the worker and not through the
  // page.
  expect(shown).toHaveBeenCalledTimes(1);
  expect(showNotification.mock.calls[0]?.[1]).toMatchObject({ silent: true });
  expect(showNotification.mock.calls[0]?.[1]).not.toHaveProperty("vibrate");
  // With sound off the pattern is left out of the notification's options, but the page still
  // vibrates the device directly. That makes one call for each of the two alerts.
  expect(navigator.vibrate).toHaveBeenCalledTimes(2);
});

test("an alert shows no name when the person wants only its kind to show", async () => {
  await deliverLocalNotification(alert, { prefs: prefs({ detail: "brief" }) });
  expect(shown.mock.calls[0]?.[0]).toMatchObject({ title: "حجز جديد · New booking", body: "" });
});

test("an alert that was not shown is not reported as delivered", async () => {
  // Passes the options on and gives back only the reason, after checking that the alert doesn't
  // count as delivered.
  const because = async (options: Parameters<typeof deliverLocalNotification>[1]) => {
    const { delivered, reason } = await deliverLocalNotification(alert, options);
    expect(delivered).toBe(false);
    return reason;
  };
  expect(await because({ capability: "none" })).toBe("unsupported");
  expect(await because({ prefs: prefs({ popup: false }) })).toBe("popup-off");
  // The capability is forced while no phone is installed, so the Android delivery returns false
  // instead of throwing.
  expect(await because({ capability: "native-android" })).toBe("no-adapter");
  // Set only now, as the cases above return or branch off before the permission is read.
  permission = "default";
  expect(await because({})).toBe("no-permission");
  const log = vi.spyOn(console, "error").mockReturnValue();
  // There is no desktop bridge in this test, so the call to it throws. The delivery catches that,
  // logs it and reports "error".
  expect(await because({ capability: "native-desktop" })).toBe("error");
  expect(log).toHaveBeenCalledWith("[notify] delivery failed", expect.any(Error));
  expect(shown).not.toHaveBeenCalled();
});

test("the Windows app shows the alert, without vibration", async () => {
  root.dataset.shell = "desktop";
  const invoke = vi.fn().mockResolvedValue(null);
  window.TavrinDesktop = { core: { invoke } };
  // The preferences ask for vibration, but notifyFeatures grants it only to Android and to
  // browsers that can vibrate, hence the null.
  expect(await deliverLocalNotification(alert, { prefs: prefs() })).toMatchObject({
    delivered: true,
    via: "native-desktop",
    vibrate: null,
  });
  const { title, body } = alert;
  expect(invoke).toHaveBeenCalledWith("n1_notify", { title, body, sound: true, url: "/app" });
});

test("Android's channels are made once, and tried again after a failure", async () => {
  // The push plugin is preferred for making channels, so its failure ends the first attempt and
  // leaves the channels unmade.
  installPhone({ answers: { "push.createChannel": { fails: "busy" } } });
  expect(await ensureAndroidChannels()).toBe(false);
  // Without the push plugin the local alerts plugin makes the channels, which is why its calls are
  // counted below.
  installPhone({ without: ["push"] });
  expect(await ensureAndroidChannels()).toBe(true);
  expect(await ensureAndroidChannels()).toBe(true);
  const made = asked("localAlerts.createChannel") as { id: string }[];
  // The third call returned early, so there are five entries and not ten.
  expect(made.map(({ id }) => id)).toEqual(Object.values(NOTIFY_CHANNELS));
  // The fifth channel has low importance, and lights are on only for high importance.
  expect(made[4]).toEqual({
    id: "tavrin_alerts_lo_v1",
    name: "شريط الإشعارات · Status bar only",
    description: "إشعارات العيادة · Clinic notifications",
    importance: 2,
    visibility: 1,
    vibration: false,
    lights: false,
    lightColor: "#1D5FD6",
    sound: "tavrin_silence",
  });
});

test.each([
  [{}, NOTIFY_CHANNELS.soundVibrate],
  [{ vibrate: false }, NOTIFY_CHANNELS.soundOnly],
  [{ sound: false }, NOTIFY_CHANNELS.vibrateOnly],
  [{ sound: false, vibrate: false }, NOTIFY_CHANNELS.quiet],
  [{ popup: false }, NOTIFY_CHANNELS.noPopup],
])("an alert under %j goes to %s", (changes, channel) => {
  expect(notificationChannelIdFor(prefs(changes))).toBe(channel);
});

test("on Android an alert replaces the older one with the same tag", async () => {
  installPhone();
  expect(notificationCapability()).toBe("native-android");
  // The empty title comes last to show two things at once: it keeps the id of the tag and falls
  // back to the product's name.
  for (const title of ["first", "second", ""]) {
    expect((await deliverLocalNotification({ ...alert, title, tag: "tvr-test" })).reason).toBe("ok");
  }
  // Called directly, because deliverLocalNotification fills in a tag when there is none. Untagged
  // ids end in a running digit, here 1 and then 2, so they differ even within one millisecond.
  await deliverAndroidLocalNotification({ title: "untagged", body: "" });
  await deliverAndroidLocalNotification({ title: "untagged", body: "" });
  const alerts = asked("localAlerts.show") as { id: number }[];
  // Five alerts give three ids: one shared by the three tagged alerts, and one for each untagged
  // alert.
  expect(new Set(alerts.map(({ id }) => id)).size).toBe(3);
  expect(alerts[2]).toEqual({
    id: alerts[0]?.id,
    title: "تافرين",
    body: alert.body,
    channelId: NOTIFY_CHANNELS.soundVibrate,
    smallIcon: "ic_stat_tavrin",
    iconColor: "#1D5FD6",
    autoCancel: true,
    extra: { url: "/app" },
  });
});

test.each<[string, PhoneOptions, buzzes: number]>([
  ["refuses it", { answers: { "localAlerts.show": { fails: "no permission" } } }, 1],
  ["has no such plugin", { without: ["localAlerts"] }, 0],
  ["is no Android", { platform: "ios" }, 0],
])("a phone that %s reports the alert as not shown, without an error", async (_, phone, buzzes) => {
  installPhone(phone);
  // Each phone gets two alerts, with vibration wanted and then not. A refusal therefore buzzes
  // once and not twice. The other two phones stop before the attempt to show anything, so they
  // don't buzz at all.
  expect(await deliverAndroidLocalNotification(alert, prefs())).toBe(false);
  expect(await deliverAndroidLocalNotification(alert, prefs({ vibrate: false }))).toBe(false);
  expect(asked("haptics.vibrate")).toHaveLength(buzzes);
});
