// Which devices get the alerts of a member of the staff or of a patient: they register here, and say how much of an
// alert may show on them.
import {
  coerceNotifyDetail,
  DEFAULT_NOTIFICATION_PREFS,
  NOTIFY_DETAIL_LEVELS,
  type NotifyPrefs,
  normalizeNotifyPrefs,
} from "../../src/data/tables/notify-detail.ts";
import { anyObject, filledText, oneOf, optional, readFields, text } from "../core/fields.ts";
import type { Area, Platform } from "../core/platform.ts";
import { notFound } from "../core/refusal.ts";
import type { Call, routesFor } from "../core/route.ts";
import { portalRoutes } from "./portal/patient-access.ts";
import { staffRoutes } from "./staff-access.ts";

/** The account that signed in, and the session on this device: when it ends, the device falls silent. */
type Registrant = { accountId: string; sessionId: string };

type Device = Registrant & { token: string; platform: string; prefs: NotifyPrefs };

export const push: Area = {
  name: "push",
  tables: `
    create table if not exists pushDevices (
      token text primary key, platform text not null, accountId text not null, sessionId text not null,
      prefs json not null, keys json
    ) without rowid;
    create index if not exists pushDevicesOfAccount on pushDevices (accountId);
  `,
  routes(app, platform) {
    // An operator in somebody's seat stays himself: his device must not keep the alerts of that seat.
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

const token = filledText(4000);

function registration<Who>(
  path: string,
  routes: Pick<ReturnType<typeof routesFor<Who>>, "post" | "patch">,
  registrantOf: (who: Who) => Registrant,
): void {
  routes.post(path, (call) => {
    if (call.body.disable === true) return forget(call);
    register(call, registrantOf(call.who));
    return { prefsPersisted: true };
  });
  routes.patch(path, (call) => {
    changeDetail(call, registrantOf(call.who));
    return { detailPersisted: true };
  });
}

/** Whoever sends a token last has the device in his hands, and takes nothing over from who had it before. */
function register<Who>({ platform, body }: Call<Who>, registrant: Registrant): void {
  const device = readFields(body, { token, platform: filledText(50) });
  const kept = ownDevice(platform, device.token, registrant)?.prefs ?? DEFAULT_NOTIFICATION_PREFS;
  const given = readFields(body, {
    prefs: optional(anyObject, {}),
    detail: optional(coerceNotifyDetail, null),
  });
  const prefs = normalizeNotifyPrefs({
    ...kept,
    ...given.prefs,
    ...(given.detail && { detail: given.detail }),
  });
  forget({ platform, body });
  platform.store.insert("pushDevices", { ...device, ...registrant, prefs, keys: keysOf(body.endpoint) });
}

/** With which a browser reads what is pushed to it; the address of its subscription is the token. */
function keysOf(subscription: unknown): { p256dh: string; auth: string } | null {
  if (subscription === undefined || subscription === null) return null;
  const { keys } = readFields({ subscription }, { subscription: anyObject }).subscription;
  const key = optional(text(200), "");
  return readFields({ ...optional(anyObject, {})(keys) }, { p256dh: key, auth: key });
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
  store.get<Device>("select * from pushDevices where token = ? and accountId = ?", token, accountId);

function forget<Who>({ platform, body }: Pick<Call<Who>, "platform" | "body">): { ok: true } {
  platform.store.run("delete from pushDevices where token = ?", readFields(body, { token }).token);
  return { ok: true };
}
