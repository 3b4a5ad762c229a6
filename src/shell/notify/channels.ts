// An Android channel decides whether its alerts sound, vibrate or pop up, and the app can't change that later. So there
// is one channel for each combination, and an alert goes to the one that fits the preferences.
import type { NotifyPrefs } from "../../data/tables/notify-detail.ts";
import { TAVRIN_ACCENT } from "../boot/brand.ts";
import type { AndroidChannel } from "../bridges/phone-runtime.ts";
import { nativeShellPlugins, phonePlatform } from "../bridges/phone-shell.ts";

export const TAVRIN_NOTIFICATION_ACCENT = TAVRIN_ACCENT;

export const NOTIFY_CHANNELS = {
  soundVibrate: "tavrin_alerts_hi_sv_v1",
  soundOnly: "tavrin_alerts_hi_s_v1",
  vibrateOnly: "tavrin_alerts_hi_v_v1",
  quiet: "tavrin_alerts_hi_n_v1",
  noPopup: "tavrin_alerts_lo_v1",
} as const;

export function notificationChannelIdFor({ popup, sound, vibrate }: NotifyPrefs): string {
  if (!popup) return NOTIFY_CHANNELS.noPopup;
  if (sound) return vibrate ? NOTIFY_CHANNELS.soundVibrate : NOTIFY_CHANNELS.soundOnly;
  return vibrate ? NOTIFY_CHANNELS.vibrateOnly : NOTIFY_CHANNELS.quiet;
}

const HIGH = 4;
const LOW = 2;
/** A silent sound file in the app. A channel without a sound of its own plays the phone's default. */
const silent = { sound: "tavrin_silence" };

const CHANNELS: Pick<AndroidChannel, "id" | "name" | "importance" | "vibration" | "sound">[] = [
  {
    id: NOTIFY_CHANNELS.soundVibrate,
    name: "تنبيهات تافرين · Tavrin alerts",
    importance: HIGH,
    vibration: true,
  },
  {
    id: NOTIFY_CHANNELS.soundOnly,
    name: "تنبيهات بصوت · Alerts (sound)",
    importance: HIGH,
    vibration: false,
  },
  {
    id: NOTIFY_CHANNELS.vibrateOnly,
    name: "تنبيهات باهتزاز · Alerts (vibrate)",
    importance: HIGH,
    vibration: true,
    ...silent,
  },
  {
    id: NOTIFY_CHANNELS.quiet,
    name: "تنبيهات صامتة · Alerts (quiet)",
    importance: HIGH,
    vibration: false,
    ...silent,
  },
  {
    id: NOTIFY_CHANNELS.noPopup,
    name: "شريط الإشعارات · Status bar only",
    importance: LOW,
    vibration: false,
    ...silent,
  },
];

let areMade = false;

/** True when all channels exist on this phone. After a failure the next call tries again. */
export async function ensureAndroidChannels(): Promise<boolean> {
  if (phonePlatform() !== "android") return false;
  if (areMade) return true;
  const { push, localAlerts } = nativeShellPlugins() ?? {};
  const maker = push?.createChannel ? push : localAlerts;
  if (!maker?.createChannel) return false;
  try {
    for (const channel of CHANNELS) {
      await maker.createChannel({
        ...channel,
        description: "إشعارات العيادة · Clinic notifications",
        visibility: 1,
        lights: channel.importance === HIGH,
        lightColor: TAVRIN_NOTIFICATION_ACCENT,
      });
    }
    areMade = true;
  } catch {
    // some are missing
  }
  return areMade;
}
