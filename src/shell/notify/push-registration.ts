// Tells the server where to send this device's pushes and how the person wants them shown. `push-owner.ts` decides
// whose alerts the device gets.
import { readAnswerOrNull } from "../../data/requests/api-fetch.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import type { NotifyDetailLevel, NotifyPrefs } from "../../data/tables/notify-detail.ts";
import { type Surface, surfaceOf } from "../boot/language.ts";
import { notificationCapability } from "./capability.ts";
import { adoptNotifyPrefs, readAlertedPerson } from "./preferences.ts";
import {
  askPushEndpoint,
  forgetPushSession,
  mayHaveBrowser,
  portalUserId,
  readPushNote,
  sessionOn,
  writePushNote,
} from "./push-owner.ts";
import { beginAlerts } from "./shown-alerts.ts";

/** "not-stored": the server answered, but didn't confirm storing them. "no-row": this device is not registered. */
export type PushSyncResult = "sent" | "not-stored" | "failed" | "no-row";

export type PushDevice = {
  /** The phone's push token, or the address of the browser's subscription. */
  token: string;
  platform: string;
  /** The browser's subscription. */
  endpoint?: PushSubscriptionJSON;
};

let phone: PushDevice | null = null;

export const nativePushToken = (): string | null => phone?.token ?? null;

/** Call it when the phone reports its token, once for each page load. The token is then registered again. */
export function rememberPhone(token: string, platform: string): void {
  phone = { token, platform };
  forgetPushSession();
}

export const browserDevice = (subscription: PushSubscription): PushDevice => ({
  token: subscription.endpoint,
  platform: "web",
  endpoint: subscription.toJSON(),
});

async function deviceFor(surface: Surface): Promise<PushDevice | null> {
  const capability = notificationCapability();
  if (capability === "native-android") return phone;
  if (capability !== "webpush" || !mayHaveBrowser(surface)) return null;
  const worker = await navigator.serviceWorker.getRegistration();
  const subscription = await worker?.pushManager.getSubscription();
  return subscription ? browserDevice(subscription) : null;
}

const surfaceOfPage = (): Surface => surfaceOf(location.pathname);

/**
 * Registers the device for the signed-in person, with their stored preferences unless others are given. Fails when the
 * server can't be reached or nobody is signed in.
 */
export async function registerPushToken(
  surface: Surface,
  device: PushDevice,
  prefs?: NotifyPrefs,
): Promise<Response> {
  const session = sessionOn(surface);
  const mustBeHere = () => {
    if (!session || session !== sessionOn(surface) || session === readPushNote().left) {
      throw new Error("signed out meanwhile");
    }
  };
  const person = prefs ? null : await personOn(surface);
  mustBeHere();
  // Somebody's session may have ended here without a sign-out.
  const isOther = person !== null && readPushNote().surface === surface && readAlertedPerson() !== person;
  // Done before the request, or this person's first alert could go too.
  await beginAlerts(surface, isOther).catch(() => {});
  mustBeHere();
  const ownPrefs = prefs ?? adoptNotifyPrefs(person);
  // Noted before the request, because the person may sign out before the answer comes.
  writePushNote({ token: device.token, surface });
  const body = { ...device, prefs: ownPrefs, detail: ownPrefs.detail };
  const response = await askPushEndpoint(surface, "POST", body);
  if (response.ok && readPushNote().token === device.token) {
    writePushNote({ token: device.token, session, surface });
  }
  return response;
}

/** Whose preferences count: the id of the staff member's seat or of the patient's account. */
async function personOn(surface: Surface): Promise<string> {
  const id =
    surface === "portal" ? portalUserId() : (await getBackendClient().readEffectiveProfile()).data?.id;
  if (!id) throw new Error("nobody is signed in, or it can't be told who");
  return id;
}

let registering: string | null = null;

/** Registers the device once for each session. After a failure the next path that the person opens tries again. */
export async function registerForSession(surface: Surface = surfaceOfPage()): Promise<void> {
  const device = await deviceFor(surface);
  const session = sessionOn(surface);
  if (!device || !session) return;
  const noted = readPushNote();
  if (noted.session === session && noted.token === device.token && noted.surface === surface) return;
  const wanted = `${session} ${device.token}`;
  if (registering === wanted) return;
  registering = wanted;
  try {
    await registerPushToken(surface, device);
  } finally {
    if (registering === wanted) registering = null;
  }
}

/** Copies the preferences to the device's registration. */
export async function syncNotifyPrefsToServer(surface: Surface, prefs: NotifyPrefs): Promise<PushSyncResult> {
  if (notificationCapability() === "native-android") return resyncNativePushPrefs(prefs);
  return mirrorPrefs(surface, prefs);
}

/** The phone is registered for staff or patient, depending on the page it shows. */
export async function resyncNativePushPrefs(prefs: NotifyPrefs): Promise<PushSyncResult> {
  return nativePushToken() ? mirrorPrefs(surfaceOfPage(), prefs) : "no-row";
}

const mirrorPrefs = (surface: Surface, prefs: NotifyPrefs) =>
  mirror("prefs", surface, async (device) => {
    const response = await registerPushToken(surface, device, prefs);
    return [response, "prefsPersisted"];
  });

export async function syncNotifyDetailToServer(
  surface: Surface,
  detail: NotifyDetailLevel,
): Promise<PushSyncResult> {
  return mirror("detail", surface, async ({ token }) => {
    const response = await askPushEndpoint(surface, "PATCH", { token, detail });
    return [response, "detailPersisted"];
  });
}

async function mirror(
  what: string,
  surface: Surface,
  send: (device: PushDevice) => Promise<[Response, confirmation: string]>,
): Promise<PushSyncResult> {
  try {
    const device = await deviceFor(surface);
    if (!device) return "no-row";
    const [response, confirmation] = await send(device);
    if (!response.ok) return "failed";
    const answer = await readAnswerOrNull<Record<string, unknown>>(response, "push registration");
    return answer?.[confirmation] === true ? "sent" : "not-stored";
  } catch (error) {
    console.error(`[notify] ${what} server mirror failed`, error);
    return "failed";
  }
}
