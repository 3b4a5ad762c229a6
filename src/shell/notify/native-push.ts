// Pushes in the phone app: its token, what arrives while the app is open, and taps on alerts.
import { renderForDetail } from "../../data/tables/notify-detail.ts";
import type { PhonePlugins, PushEvents } from "../bridges/phone-runtime.ts";
import { nativeShellPlugins, phonePlatform } from "../bridges/phone-shell.ts";
import { deliverAndroidLocalNotification } from "./android-alerts.ts";
import { ensureAndroidChannels } from "./channels.ts";
import { openNotificationTarget } from "./notification-links.ts";
import { readActiveNotifyPrefs } from "./preferences.ts";
import { readPushNote } from "./push-owner.ts";
import { registerForSession, rememberPhone } from "./push-registration.ts";

let hasStarted = false;

/**
 * Called for every path. The phone is set up once for each page load. When another person signs in later, its token is
 * only registered for them.
 */
export function maybeRegisterPush(): void {
  const plugins = nativeShellPlugins();
  if (!plugins) return;
  hearTaps(plugins);
  if (!/^\/(app|portal)(\/|$)/.test(location.pathname)) return;
  if (hasStarted) void registerPhone();
  else {
    hasStarted = true;
    setupNativePush().catch(() => {});
  }
}

let heard: PhonePlugins | null = null;

/** On every page, because a tapped alert may have started the app, which then opens on its first page. */
function hearTaps(plugins: PhonePlugins): void {
  if (heard === plugins) return;
  heard = plugins;
  plugins.push?.on("tapped", ({ data }) => openNotificationTarget(data?.url));
  plugins.localAlerts?.on("tapped", ({ extra }) => openNotificationTarget(extra?.url));
}

export async function setupNativePush(): Promise<void> {
  const plugins = nativeShellPlugins();
  if (!plugins?.push) return;
  const { push } = plugins;
  hearTaps(plugins);
  await ensureAndroidChannels();
  push.on("received", (event) => void showReceived(event));

  let { receive } = await push.permission();
  if (receive.startsWith("prompt")) ({ receive } = await push.requestPermission());
  if (receive !== "granted") return;
  push.on("registered", ({ token }) => {
    if (!token) return;
    rememberPhone(token, phonePlatform() ?? "unknown");
    void registerPhone();
  });
  await push.register();
}

const registerPhone = () =>
  registerForSession().catch((error) => console.error("[native/push] register POST failed", error));

const text = (value: unknown) => (typeof value === "string" && value ? value : undefined);

/** Android shows nothing by itself while the app is in front. */
async function showReceived({ title, body, data = {} }: PushEvents["received"]): Promise<void> {
  // Nobody is registered: the push was sent before the last sign-out, and is not for the next person.
  if (readPushNote().token === undefined) return;
  const prefs = readActiveNotifyPrefs();
  const alert = {
    title: title || text(data.title) || "تافرين",
    body: body || text(data.body) || "",
    kind: text(data.news) ?? text(data.kind),
  };
  const shown = renderForDetail(alert, prefs.detail);
  await deliverAndroidLocalNotification({ ...shown, url: text(data.url), tag: text(data.tag) }, prefs);
}
