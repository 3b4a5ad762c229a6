// Pushes alerts to people's devices. Each device shows as much as its owner chose. If that is only the kind of alert,
// names and typed texts are not even sent to it.
import {
  type NotifyPrefs,
  type PushKind,
  type PushNews,
  renderForDetail,
} from "../../../src/data/tables/notify-detail.ts";
import { shorten } from "../../../src/data/tables/shorten.ts";
import { send } from "../../core/outbox.ts";
import type { Platform } from "../../core/platform.ts";
import type { SubscriptionKeys } from "../../core/web-push.ts";
import { IS_FULLY_SIGNED_IN } from "../../identity/access.ts";

export type Push = {
  kind: PushKind;
  /** What a "notification" is about, if that has a title of its own. */
  news?: PushNews;
  /** When left out, the title is that of the news or the kind. */
  title?: string;
  body: string;
  /** The page of the app that the alert opens. */
  url: string;
  /** The id of the alert's subject. An alert replaces only earlier ones with the same tag. */
  tag: string;
};

type Device = {
  recipient: string;
  token: string;
  platform: string;
  prefs: NotifyPrefs;
  keys: SubscriptionKeys | null;
  accountId: string;
};

const DEVICE =
  "pushDevices.token, pushDevices.platform, pushDevices.prefs, pushDevices.keys, pushDevices.accountId";

/** Pushes to the devices on which the people in these seats are signed in. */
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

/** Pushes to the patient's devices, also where they have to sign in again by now (`../portal/session-lifetime.ts`). */
export function pushToPatient(platform: Platform, patientId: string, push: Push): void {
  const devices = platform.store.all<Device>(
    `select ${DEVICE}, patientId as recipient from portalUsers
     join patients on patients.id = patientId
     join pushDevices on accountId = portalUsers.id
     join portalSessions on tokenHash = sessionId and portalUserId = accountId
     where patientId = ? and status = 'active'
       and portalUsers.archivedAt is null and patients.archivedAt is null`,
    patientId,
  );
  pushToDevices(platform, devices, push);
}

function pushToDevices(platform: Platform, devices: Device[], push: Push): void {
  for (const { recipient, token, keys, prefs, accountId, ...device } of devices) {
    const message = compose(push, prefs);
    send(platform, "push", recipient, { token, platform: device.platform, ...message });
    if (!keys) continue;
    platform.store.afterwards(() =>
      platform.webPush?.send(accountId, { endpoint: token, keys }, { data: message.data }, () =>
        platform.store.run("delete from pushDevices where token = ?", token),
      ),
    );
  }
}

/** The phone itself shows `notification`; `data` is for apps that show the alert themselves. */
function compose({ kind, news, title, body, url, tag }: Push, { detail, popup, sound }: NotifyPrefs) {
  const named = { kind: news ?? kind };
  const titleOfKind = renderForDetail({ title: "", body: "", ...named }, "brief").title;
  // Push services accept 4096 bytes, and a lock screen shows only a few lines.
  const full = { title: shorten(title ?? titleOfKind, 100), body: shorten(body, 300), ...named };
  const shown = renderForDetail(full, detail);
  // A browser must show every push, but may do so silently.
  const quietly = popup && sound ? {} : { silent: true };
  return { notification: shown, data: { ...shown, kind, ...(news && { news }), url, tag, ...quietly } };
}
