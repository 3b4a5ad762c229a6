// The devices of staff and patients that get alerts: they register here, and say how much of an alert they may show.
import {
  DEFAULT_NOTIFICATION_PREFS,
  NOTIFY_DETAIL_LEVELS,
  type NotifyPrefs,
  normalizeNotifyPrefs,
} from "../../../src/data/tables/notify-detail.ts";
import { anyObject, filledText, oneOf, optional, orNull, readFields, text } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { notFound } from "../../core/refusal.ts";
import type { Call, routesFor } from "../../core/route.ts";
import type { SubscriptionKeys } from "../../core/web-push.ts";
import { portalRoutes } from "../portal/patient-access.ts";
import { staffRoutes } from "../staff/staff-access.ts";

/** The account, and its session on this device. When the session ends, the device gets no more alerts. */
type Registrant = { accountId: string; sessionId: string };

type Device = { token: string; prefs: NotifyPrefs };

export const push: Area = {
  name: "push",
  tables: `
    create table if not exists pushDevices (
      token text primary key, platform text not null, accountId text not null, sessionId text not null,
      prefs json not null, keys json, registeredAt text not null default ''
    ) without rowid;
    create index if not exists pushDevicesOfAccount on pushDevices (accountId);
  `,
  tidyUp: forgetSignedOut,
  routes(app, platform) {
    // An operator in somebody's seat registers as themselves, so their device doesn't keep getting that seat's alerts.
    registration("/api/staff/push/register", staffRoutes(app, platform), ({ access }) => ({
      accountId: access.userId,
      sessionId: access.sessionId,
    }));
    registration("/api/portal/push/register", portalRoutes(app, platform), ({ user, sessionId }) => ({
      accountId: user.id,
      sessionId,
    }));
  },
};

/** A device without its session gets no alerts. The sessions of an account end when it is deleted or suspended. */
function forgetSignedOut({ store }: Platform): void {
  store.run(
    `delete from pushDevices where sessionId not in (select id from hostedSessions)
       and sessionId not in (select tokenHash from portalSessions)`,
  );
}

const token = filledText(4000);

/** More than anybody needs. Without a limit, one account's devices could hold up everybody's alerts. */
const DEVICES_OF_ACCOUNT = 20;

/** The routes are the same for staff and patients. */
function registration<Who>(
  path: string,
  routes: Pick<ReturnType<typeof routesFor<Who>>, "post" | "patch">,
  registrantOf: (who: Who) => Registrant,
): void {
  routes.post(path, (call) => {
    const registrant = registrantOf(call.who);
    if (call.body.disable === true) return forget(call, registrant);
    register(call, registrant);
    return { prefsPersisted: true };
  });
  routes.patch(path, (call) => {
    if (!call.isRepeated) changeDetail(call, registrantOf(call.who));
    return { detailPersisted: true };
  });
}

/** The last person to send a token holds the device. They don't take over the settings of the one before. */
function register<Who>({ platform, body }: Call<Who>, registrant: Registrant): void {
  const device = readFields(body, { token, platform: filledText(50) });
  const given = readFields(body, { prefs: optional(anyObject, {}), endpoint: optional(anyObject, {}) });
  const kept = ownDevice(platform, device.token, registrant)?.prefs ?? DEFAULT_NOTIFICATION_PREFS;
  const detail = body.detail === undefined ? {} : { detail: body.detail };
  const prefs = normalizeNotifyPrefs({ ...kept, ...given.prefs, ...detail });
  const { store, clock } = platform;
  store.run("delete from pushDevices where token = ?", device.token);
  const keys = keysOf(given.endpoint);
  store.insert("pushDevices", { ...device, ...registrant, prefs, keys, registeredAt: clock.iso() });
  store.run(
    `delete from pushDevices where token in (
       select token from pushDevices where accountId = ? order by registeredAt desc limit -1 offset ?)`,
    registrant.accountId,
    DEVICES_OF_ACCOUNT,
  );
}

/** The keys with which a browser reads its alerts. The token is the address of its subscription. */
function keysOf(subscription: Record<string, unknown>): SubscriptionKeys | null {
  const { keys } = readFields(subscription, { keys: orNull(anyObject) });
  return keys && readFields(keys, { p256dh: text(200), auth: text(200) });
}

function changeDetail<Who>({ platform, body }: Call<Who>, registrant: Registrant): void {
  const { detail, ...named } = readFields(body, { token, detail: oneOf(...NOTIFY_DETAIL_LEVELS) });
  const device = ownDevice(platform, named.token, registrant);
  if (!device) throw notFound();
  platform.store.run(
    "update pushDevices set prefs = ? where token = ?",
    JSON.stringify({ ...device.prefs, detail }),
    device.token,
  );
}

const ownDevice = ({ store }: Platform, token: string, { accountId }: Registrant): Device | undefined =>
  store.get<Device>(
    "select token, prefs from pushDevices where token = ? and accountId = ?",
    token,
    accountId,
  );

/** Only the account's own device: a sign-out that arrives late must not silence the next person's. */
function forget<Who>({ platform, body }: Call<Who>, { accountId }: Registrant): { ok: true } {
  const device = readFields(body, { token });
  platform.store.run("delete from pushDevices where token = ? and accountId = ?", device.token, accountId);
  return { ok: true };
}
