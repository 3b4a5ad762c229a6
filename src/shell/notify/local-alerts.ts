// Shows an alert that the pages raise themselves: in the browser, the Windows app or the Android app, and in the way
// that the person has chosen.
import { type NotifyPrefs, type PushKind, renderForDetail } from "../../data/tables/notify-detail.ts";
import { invokeDesktop } from "../bridges/desktop-shell.ts";
import { deliverAndroidLocalNotification } from "./android-alerts.ts";
import { type NotificationCapability, notificationCapability, notifyFeatures } from "./capability.ts";
import { sameOriginNotificationPath } from "./notification-links.ts";
import { readNotifyPrefs } from "./preferences.ts";

export type LocalAlert = {
  title: string;
  body: string;
  url?: string;
  /** Stands in for the tag when there is none. */
  kind?: string;
  /** Decides the title when the person wants only the kind of an alert to show. */
  pushKind?: PushKind;
  /** A later alert with the same tag replaces this one. */
  tag?: string;
};

export type LocalDeliveryResult = {
  delivered: boolean;
  via: NotificationCapability;
  reason: "ok" | "unsupported" | "popup-off" | "no-adapter" | "no-permission" | "error";
  sound: boolean;
  vibrate: number[] | null;
};

const VIBRATION = [90, 60, 90];

type DeliveryOptions = {
  capability?: NotificationCapability;
  prefs?: NotifyPrefs;
  identity?: string | null;
};

/** Never throws: the result says whether the alert was shown, and why not. */
export async function deliverLocalNotification(
  alert: LocalAlert,
  {
    capability: via = notificationCapability(),
    identity,
    prefs = readNotifyPrefs(identity),
  }: DeliveryOptions = {},
): Promise<LocalDeliveryResult> {
  const features = notifyFeatures(via);
  const sound = features.sound && prefs.sound;
  const vibrate = features.vibrate && prefs.vibrate ? VIBRATION : null;
  const nothing = (reason: LocalDeliveryResult["reason"]) =>
    ({ delivered: false, via, reason, sound: false, vibrate: null }) as const;
  if (via === "none") return nothing("unsupported");
  if (!prefs.popup) return nothing("popup-off");
  if (via === "webpush" && !("Notification" in window)) return nothing("unsupported");

  const { url, kind, tag = `tvr-${kind ?? "notification"}` } = alert;
  const shown = renderForDetail({ title: alert.title, body: alert.body, kind: alert.pushKind }, prefs.detail);
  let reason: LocalDeliveryResult["reason"] = "ok";
  try {
    if (via === "native-desktop") {
      await invokeDesktop("n1_notify", { ...shown, sound, url: url ?? null });
    } else if (via === "native-android") {
      if (!(await deliverAndroidLocalNotification({ ...shown, url, tag }, prefs))) reason = "no-adapter";
    } else if (Notification.permission !== "granted") {
      reason = "no-permission";
    } else {
      await showInBrowser(shown.title, {
        body: shown.body,
        ...webNotificationIdentity(),
        tag,
        silent: !sound,
        data: { url: url ?? null, kind: kind ?? "notification" },
        // browsers refuse a vibration pattern on a silent notification
        ...(sound && vibrate ? { vibrate } : {}),
      });
      if (vibrate) navigator.vibrate?.(vibrate);
    }
  } catch (error) {
    console.error("[notify] delivery failed", error);
    reason = "error";
  }
  return { delivered: reason === "ok", via, reason, sound, vibrate };
}

/** Through the service worker where there is one: phones refuse notifications of the page itself. */
async function showInBrowser(title: string, options: NotificationOptions): Promise<void> {
  try {
    const worker = await navigator.serviceWorker.getRegistration();
    if (worker) return await worker.showNotification(title, options);
  } catch {
    // then the page shows it itself
  }
  new Notification(title, options);
}

const ICON = "/icons/icon-192.png";

export const webNotificationIdentity = (icon?: string) => ({
  icon: sameOriginNotificationPath(icon) ?? ICON,
  badge: ICON,
});
