// Alerts that the pages show in Android's status bar.
import type { NotifyPrefs } from "../../data/tables/notify-detail.ts";
import { nativeShellPlugins, phonePlatform } from "../bridges/phone-shell.ts";
import { ensureAndroidChannels, notificationChannelIdFor, TAVRIN_NOTIFICATION_ACCENT } from "./channels.ts";
import { readActiveNotifyPrefs } from "./preferences.ts";
import { textHash } from "./text-hash.ts";

export const androidLocalNotificationIdentity = () => ({
  smallIcon: "ic_stat_tavrin",
  iconColor: TAVRIN_NOTIFICATION_ACCENT,
});

type AndroidLocalAlert = { title: string; body: string; url?: string; tag?: string };

/** True when Android showed it. When it refuses, the phone at least vibrates, if the person wants vibration. */
export async function deliverAndroidLocalNotification(
  { title, body, url, tag }: AndroidLocalAlert,
  prefs: NotifyPrefs = readActiveNotifyPrefs(),
): Promise<boolean> {
  const { localAlerts, haptics } = nativeShellPlugins() ?? {};
  if (phonePlatform() !== "android" || !localAlerts?.show) return false;
  await ensureAndroidChannels();
  try {
    await localAlerts.show({
      id: notificationIdForTag(tag),
      title: title || "تافرين",
      body,
      channelId: notificationChannelIdFor(prefs),
      ...androidLocalNotificationIdentity(),
      autoCancel: true,
      extra: url ? { url } : {},
    });
    return true;
  } catch {
    if (prefs.vibrate) await haptics?.vibrate?.({ durationMs: 300 }).catch(() => {});
    return false;
  }
}

let untagged = 1;

/** The same tag always gives the same id, so that a newer alert replaces the older one. */
export function notificationIdForTag(tag?: string): number {
  if (tag) return (textHash(tag) % 2147483646) + 1;
  return (Date.now() % 100_000) * 10 + (untagged++ % 10);
}
