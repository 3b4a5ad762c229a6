// How this device can show an alert, and whether that has sound and vibration.
import { isDesktopShell } from "../bridges/desktop-shell.ts";
import { detectShell } from "../bridges/detect-shell.ts";

export type NotificationCapability = "native-desktop" | "native-android" | "webpush" | "none";

/** The browser can receive and show pushes. */
export function pushSupported(): boolean {
  return "serviceWorker" in navigator && "PushManager" in window && "Notification" in window;
}

export function notificationCapability(): NotificationCapability {
  if (typeof document === "undefined") return "none";
  if (isDesktopShell()) return "native-desktop";
  if (detectShell() === "phone") return "native-android";
  return pushSupported() ? "webpush" : "none";
}

export function notifyFeatures(capability: NotificationCapability = notificationCapability()) {
  const canShow = capability !== "none";
  const vibrate = capability === "native-android" || (capability === "webpush" && "vibrate" in navigator);
  return { popup: canShow, sound: canShow, vibrate };
}
