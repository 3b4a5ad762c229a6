// What is pushed to people's devices. Each device shows as much as its owner chose: to one that shows only the kind
// of an alert, no name leaves the house, and no text that somebody typed.
import { type NotifyPrefs, type PushKind, renderForDetail } from "../../../src/data/tables/notify-detail.ts";
import { send } from "../../core/outbox.ts";
import type { Platform } from "../../core/platform.ts";
import type { SubscriptionKeys } from "../../core/web-push.ts";
import { IS_FULLY_SIGNED_IN } from "../../identity/access.ts";

export type Push = {
  kind: PushKind;
  /** That of its kind when there is none. */
  title?: string;
  body: string;
  /** The page of the app that shows what it is about. */
  url: string;
  /** The id of what it is about, so that no other alert takes its place on the screen. */
  tag: string;
};

type Device = {
  recipient: string;
  token: string;
  platform: string;
  prefs: NotifyPrefs;
  keys: SubscriptionKeys | null;
};

const DEVICE = "pushDevices.token, pushDevices.platform, pushDevices.prefs, pushDevices.keys";

/** To the devices on which the people of these seats are signed in. */
export function pushToStaff(platform: Platform, seatIds: string[], push: Push): void {
  const devices = platform.store.all<Device>(
    `select ${DEVICE}, seats.id as recipient from seats
     join pushDevices on accountId = seats.userId
     join hostedSessions on hostedSessions.id = sessionId and hostedSessions.userId = accountId
     where seats.archivedAt is null and seats.id in (select value from json_each(?)) and ${IS_FULLY_SIGNED_IN}`,
    JSON.stringify(seatIds),
  );
  pushToDevices(platform, devices, push);
}

/** To the devices on which the patient is signed in to the portal. */
export function pushToPatient(platform: Platform, patientId: string, push: Push): void {
  const devices = platform.store.all<Device>(
    `select ${DEVICE}, patientId as recipient from portalUsers
     join patients on patients.id = patientId
     join pushDevices on accountId = portalUsers.id
     join portalSessions on tokenHash = sessionId and portalUserId = accountId
     where patientId = ? and status = 'active' and expiresAt > ?
       and portalUsers.archivedAt is null and patients.archivedAt is null`,
    patientId,
    platform.clock.iso(),
  );
  pushToDevices(platform, devices, push);
}

function pushToDevices(platform: Platform, devices: Device[], push: Push): void {
  for (const { recipient, token, keys, prefs, ...device } of devices) {
    const message = compose(push, prefs);
    send(platform, "push", recipient, { token, platform: device.platform, ...message });
    if (!keys) continue;
    platform.store.afterwards(() =>
      platform.webPush?.send({ endpoint: token, keys }, { data: message.data }, () =>
        platform.store.run("delete from pushDevices where token = ?", token),
      ),
    );
  }
}

/** The second part is for apps that show the alert themselves. */
function compose({ kind, title, body, url, tag }: Push, { detail, popup, sound }: NotifyPrefs) {
  const titleOfKind = renderForDetail({ title: "", body: "", kind }, "brief").title;
  const full = { title: shorten(title ?? titleOfKind, 100), body: shorten(body, 300), kind };
  const shown = renderForDetail(full, detail);
  // A browser has to show every push, but it can do so quietly.
  const quietly = popup && sound ? {} : { silent: true };
  return { notification: shown, data: { ...shown, kind, url, tag, ...quietly } };
}

/** Push services take 4096 bytes, and a lock screen shows a few lines. */
function shorten(text: string, length: number): string {
  const letters = [...text];
  return letters.length > length ? `${letters.slice(0, length - 1).join("")}…` : text;
}
