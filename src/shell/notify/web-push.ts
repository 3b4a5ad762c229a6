// Web push: alerts in a browser, even when the app is closed. The browser subscribes with the platform's public key,
// and the subscription is registered for the signed-in person. Web push is on only when both worked, so a new
// subscription is ended again when the platform refuses to register it.
import { bytesOfBase64url } from "../../data/requests/base64url.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { WEB_PUSH_KEY } from "../../data/settings.ts";
import { keepData } from "../boot/keep-data.ts";
import type { Surface } from "../boot/language.ts";
import { isAppleMobile } from "../bridges/apple-mobile.ts";
import { detectShell } from "../bridges/detect-shell.ts";
import { isInstalledWebApp } from "../bridges/phone-shell.ts";
import { pushSupported } from "./capability.ts";
import { recordPushPromptDecision } from "./push-decision.ts";
import { disablePushToken, mayHaveBrowser, sessionOn } from "./push-owner.ts";
import { browserDevice, registerPushToken } from "./push-registration.ts";

export type PushState = "hidden" | "ios-install" | "unsupported" | "denied" | "subscribed" | "default";

export type WebPushEnableResult = {
  state: "unsupported" | "denied" | "default" | "error" | "subscribed";
  reason:
    | "unsupported"
    | "permission-denied"
    | "permission-undecided"
    | "subscribe-failed"
    | "register-failed"
    | "ok";
  /** The cause of a failure, for developers. */
  detail?: string;
};

export type PushRenewal = {
  outcome: "skipped" | "error" | "none" | "unchanged" | "rotated";
  detail?: string;
};

const WORKER_MS = 15_000;
const DETAIL_LENGTH = 200;

/** Off in the installed apps, whose pages have no service worker, and in pages built without a key. */
export const pushFeatureFlagOn = (): boolean => WEB_PUSH_KEY !== "" && detectShell() === "web";

const canPush = () => pushFeatureFlagOn() && pushSupported();

export async function currentPushState(surface: Surface = "staff"): Promise<PushState> {
  if (!pushFeatureFlagOn()) return "hidden";
  // On these devices only apps on the home screen get web push.
  if (isAppleMobile() && !isInstalledWebApp()) return "ios-install";
  if (!pushSupported()) return "unsupported";
  if (Notification.permission === "denied") return "denied";
  const subscription = await readSubscription().catch(() => null);
  return subscription && mayHaveBrowser(surface) ? "subscribed" : "default";
}

export async function enableWebPush(surface: Surface): Promise<WebPushEnableResult["state"]> {
  return (await enableWebPushDetailed(surface)).state;
}

/** Only for a press: the browser may ask people. */
export async function enableWebPushDetailed(surface: Surface): Promise<WebPushEnableResult> {
  if (!canPush()) return { state: "unsupported", reason: "unsupported" };
  let { permission } = Notification;
  try {
    if (permission === "default") permission = await Notification.requestPermission();
  } catch (error) {
    return { state: "error", reason: "permission-denied", detail: describe(error) };
  }
  if (permission === "denied") return { state: "denied", reason: "permission-denied" };
  if (permission !== "granted") return { state: "default", reason: "permission-undecided" };
  if (surface === "staff") void keepData();
  return oneAtATime(() => subscribeAndRegister(surface));
}

async function subscribeAndRegister(surface: Surface): Promise<WebPushEnableResult> {
  let subscription: PushSubscription;
  let isNew = false;
  let replaced: string | undefined;
  try {
    const { pushManager } = await waitServiceWorkerReady();
    let present = await pushManager.getSubscription();
    if (present && subscriptionKeyMatches(present) === false) {
      replaced = present.endpoint;
      await present.unsubscribe();
      present = null;
    }
    isNew = !present;
    subscription =
      present ??
      (await pushManager.subscribe({
        userVisibleOnly: true,
        applicationServerKey: bytesOfBase64url(WEB_PUSH_KEY),
      }));
  } catch (error) {
    return { state: "error", reason: "subscribe-failed", detail: describe(error) };
  }

  const refusal = await registerPushToken(surface, browserDevice(subscription)).then(
    ({ ok, status }) => (ok ? null : `HTTP ${status}`),
    describe,
  );
  if (refusal !== null) {
    if (isNew) await subscription.unsubscribe().catch(() => {});
    return { state: "error", reason: "register-failed", detail: refusal };
  }
  if (replaced) await disablePushToken(surface, replaced).catch(() => {});
  tellPages("subscribed");
  return { state: "subscribed", reason: "ok" };
}

export async function disableWebPush(surface: Surface): Promise<"default" | "error" | "unsupported"> {
  if (!canPush()) return "unsupported";
  return oneAtATime(async () => {
    try {
      const subscription = await readSubscription();
      if (!subscription || !mayHaveBrowser(surface)) return "default";
      const { endpoint } = subscription;
      // On the desk's browser the staff get their alerts back with their next page.
      if (surface === "staff" || !sessionOn("staff")) await subscription.unsubscribe();
      await disablePushToken(surface, endpoint).catch(() => {});
      tellPages("default");
      return "default";
    } catch {
      return "error";
    }
  });
}

/** Subscribes anew when the platform's key has changed. Call it before showing any state. */
export async function reconcilePushSubscription(surface: Surface): Promise<PushRenewal> {
  if (!canPush() || Notification.permission !== "granted") return { outcome: "skipped" };
  try {
    const subscription = await readSubscription();
    if (!subscription || !mayHaveBrowser(surface)) return { outcome: "none" };
    if (subscriptionKeyMatches(subscription) !== false) return { outcome: "unchanged" };
  } catch (error) {
    return { outcome: "error", detail: describe(error) };
  }
  const { state, reason, detail } = await oneAtATime(() => subscribeAndRegister(surface));
  if (state !== "subscribed")
    return { outcome: "error", detail: [reason, detail].filter(Boolean).join(": ") };
  recordPushPromptDecision("allowed");
  return { outcome: "rotated" };
}

type Switched = "subscribed" | "default";
/** Names the channel that tells other pages of a change, and the lock under which changes are made. */
const SWITCHED = "tvr-web-push";

/**
 * Calls the listener when web push is turned on or off, on this page or in another tab. Returns the function to stop.
 */
export function followWebPush(listener: (state: Switched) => void): () => void {
  const channel = new BroadcastChannel(SWITCHED);
  channel.onmessage = ({ data }) => listener(data);
  return () => channel.close();
}

function tellPages(state: Switched): void {
  const channel = new BroadcastChannel(SWITCHED);
  channel.postMessage(state);
  channel.close();
}

/**
 * The prompt and the card, in this tab or another, may subscribe at the same moment. The later one waits and finds it
 * done.
 */
function oneAtATime<Result>(work: () => Promise<Result>): Promise<Result> {
  return navigator.locks.request(SWITCHED, work) as Promise<Result>;
}

async function readSubscription(): Promise<PushSubscription | null> {
  const { pushManager } = await waitServiceWorkerReady();
  return pushManager.getSubscription();
}

export const waitServiceWorkerReady = (): Promise<ServiceWorkerRegistration> =>
  withinTime(navigator.serviceWorker.ready, WORKER_MS, () => new Error("service worker not ready"));

/** Null when it can't be told. */
function subscriptionKeyMatches({ options }: PushSubscription): boolean | null {
  const given = options?.applicationServerKey;
  if (!given) return null;
  try {
    const [now, then] = [bytesOfBase64url(WEB_PUSH_KEY), new Uint8Array(given)];
    return now.length === then.length && now.every((byte, at) => byte === then[at]);
  } catch {
    return null;
  }
}

function describe(error: unknown): string {
  const text = error instanceof Error ? `${error.name}: ${error.message}` : String(error);
  return text.slice(0, DETAIL_LENGTH);
}
