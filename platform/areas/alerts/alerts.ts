// Alerts for the staff. An alert is one row for its whole audience: "done" and "closed" count for everybody; "read",
// "pinned" and "dismissed" only for the one person.
import { isToOneColleague, type Notification, WRITTEN_TYPES } from "../../../src/data/records/alerts.ts";
import { alertLink } from "../../../src/data/tables/alert-links.ts";
import { flag, readGiven } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { badRequest, notFound } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { sqlList } from "../../core/store.ts";
import { IS_AT_WORK, liveSeats } from "../../identity/people.ts";
import { nameOfSeat, seatInAlert } from "../staff/activity.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { pushToStaff } from "./push-sending.ts";

export type NewAlert = Pick<Notification, "type" | "body" | "ref" | "refKind" | "toStaffId" | "audience"> & {
  /** The seats in the audience "some". A "direct" alert goes to them too, and only to them if `isToOneColleague`. */
  recipients?: string[];
  urgent?: boolean;
};

export const alerts: Area = {
  name: "alerts",
  tables: `
    create table if not exists alerts (
      id text primary key, clinicId text not null, type text not null, body text not null, ref text not null,
      toStaffId text not null, audience text not null, recipients json not null, urgent boolean not null,
      createdAt text not null, doneAt text, doneBy text, closedAt text,
      causedBy text, refKind text
    );
    create index if not exists alertsOfClinic on alerts (clinicId, createdAt, id);
    create index if not exists openAlerts on alerts (clinicId, createdAt, id) where closedAt is null;
    create index if not exists alertsByRef on alerts (ref);
    create table if not exists alertMarks (
      alertId text not null references alerts (id), seatId text not null references seats (id),
      readAt text, pinned boolean not null default false, dismissedAt text,
      primary key (alertId, seatId)
    ) without rowid;
    create index if not exists pinnedAlerts on alertMarks (seatId) where pinned;
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/notifications", listAlerts);
    staff.patch("/api/staff/notifications/:id", markAlert);
    staff.post("/api/staff/notifications/:id/clear", clearAlert);
  },
};

/** `causedBy` is the seat of the person who did it. They see the alert only if it is a chat or a note, already read. */
export function raiseAlert(
  platform: Platform,
  clinicId: string,
  causedBy: string | null,
  { recipients = [], urgent = false, ...alert }: NewAlert,
): void {
  const { store, clock } = platform;
  const id = crypto.randomUUID();
  const createdAt = clock.iso();
  store.insert("alerts", { ...alert, id, clinicId, recipients, urgent, createdAt, causedBy });
  if (causedBy) store.insert("alertMarks", { alertId: id, seatId: causedBy, readAt: createdAt });
  pushAlert(platform, id, alert);
}

/** Pushes to everybody who sees the alert in their list, except the person who caused it. */
function pushAlert(platform: Platform, id: string, alert: NewAlert): void {
  const { type, body, toStaffId } = alert;
  const isToOne = isToOneColleague(alert);
  const beginsWithName = WRITTEN_TYPES.includes(type) && !isToOne;
  const audience = platform.store.all<{ id: string }>(
    `select seats.id from alerts join seats on seats.clinicId = alerts.clinicId
     where alerts.id = ? and seats.archivedAt is null and causedBy is not seats.id and ${IS_FOR_SEAT}`,
    id,
  );
  pushToStaff(
    platform,
    audience.map((seat) => seat.id),
    {
      kind: type,
      ...(isToOne && { title: seatInAlert(platform, toStaffId) }),
      body: beginsWithName ? `${nameOfSeat(platform, toStaffId, true)} · ${body}` : body,
      url: pageOf(platform, alert),
      tag: id,
    },
  );
}

function pageOf({ store }: Platform, alert: NewAlert): string {
  const { type, ref } = alert;
  const link = alertLink(alert);
  if (link) return link.path;
  if (type === "chat") return "/app/chats?thread=all";
  if (type === "password") return "/app/settings";
  if (type === "note") {
    const note = store.get<{ patientId: string }>("select patientId from notes where id = ?", ref);
    return note ? `/app/profiles/${note.patientId}?section=notes` : "/app";
  }
  const booking = store.get<{ dayKey: string }>("select dayKey from reservations where id = ?", ref);
  return booking ? `/app/reservations?date=${booking.dayKey}&res=${ref}` : "/app/reservations";
}

/** Alerts the owner and the reception to what a patient asks for. An open alert about the same gets the new text instead. */
export function alertDesk(
  platform: Platform,
  clinicId: string,
  alert: Pick<NewAlert, "type" | "body" | "ref" | "refKind" | "urgent">,
): void {
  if (changeText(platform, alert)) return;
  raiseAlert(platform, clinicId, null, {
    ...alert,
    toStaffId: ownerOf(platform, clinicId),
    audience: "direct",
    recipients: receptionistsOf(platform, clinicId),
  });
}

/**
 * Replaces the text of the alert about this that nobody has dealt with yet, and answers whether there is one. Whoever has
 * read the old text gets the new one as unread.
 */
function changeText(
  { store }: Platform,
  { type, ref, refKind, body }: Pick<NewAlert, "type" | "ref" | "refKind" | "body">,
): boolean {
  const open = store.get<{ id: string; body: string }>(
    `select id, body from alerts where ref = ? and type = ? and refKind is ? and closedAt is null and doneAt is null
       and not exists (select 1 from alertMarks where alertId = id and dismissedAt is not null)`,
    ref,
    type,
    refKind ?? null,
  );
  if (!open) return false;
  if (open.body !== body) {
    store.update("alerts", open.id, { body });
    store.run("update alertMarks set readAt = null where alertId = ?", open.id);
  }
  return true;
}

/** Removes alerts from everybody's list when what they say is no longer true. */
export function closeAlerts({ store, clock }: Platform, type: Notification["type"], ref: string): void {
  store.run(
    "update alerts set closedAt = ? where ref = ? and type = ? and closedAt is null",
    clock.iso(),
    ref,
    type,
  );
}

/** Gives alerts a new text, and tells nobody again. */
export function correctAlerts(
  { store }: Platform,
  type: Notification["type"],
  ref: string,
  body: string,
): void {
  store.run("update alerts set body = ? where ref = ? and type = ? and closedAt is null", body, ref, type);
}

/**
 * The seat of the clinic's owner, who is responsible wherever nobody else is. An owner may delete their account: then it
 * is a colleague's, dentists first.
 */
export function ownerOf({ store }: Platform, clinicId: string): string {
  const owner = store.get<{ id: string }>(
    `select id from seats where clinicId = ?
     order by ${IS_AT_WORK} desc, archivedAt is not null, isOwner desc, role = 'receptionist', seatOrder`,
    clinicId,
  );
  if (!owner) throw new Error(`clinic ${clinicId} has no seats`);
  return owner.id;
}

export const receptionistsOf = (platform: Platform, clinicId: string): string[] =>
  liveSeats(platform, clinicId).flatMap(({ id, role }) => (role === "receptionist" ? [id] : []));

/**
 * For a request without pages, which also has older ones that are pinned. The desktop app remembers only twice as many alerts,
 * and would take others for new.
 */
const LIST_LENGTH = 200;
const PAGE_LENGTH = 50;

/**
 * SQL condition: the person in this seat belongs to the alert's audience. That of a message to one colleague
 * (`isToOneColleague`) is its recipient alone.
 */
const IS_FOR_SEAT = `(
  seats.id in (select value from json_each(recipients)) or not (type = 'chat' and audience = 'direct') and (
    toStaffId = seats.id or audience = 'everyone' or (audience = 'direct' and seats.isOwner)
    or (audience = 'all_doctors' and (seats.isOwner or seats.role = 'clinician'))
  )
)`;

/** The alerts that a person may see, with their own marks. Older ones than their seat are no news to them. */
const SEEN = `
  select alerts.id, type, body, ref, refKind, toStaffId, audience, recipients, urgent, createdAt, readAt, doneAt, doneBy,
    pinned, closedAt, dismissedAt
  from alerts join seats on seats.id = :seat left join alertMarks on alertId = alerts.id and seatId = :seat
  where alerts.clinicId = :clinic and createdAt >= coalesce(joinedAt, '')
    and (causedBy is not :seat or type in ${sqlList(WRITTEN_TYPES)}) and ${IS_FOR_SEAT}`;

type Seen = Notification & { closedAt: string | null; dismissedAt: string | null };

function readSeen(
  { platform, who }: Call<Staff>,
  rest: string,
  values: Record<string, string | number> = {},
): Notification[] {
  const viewer = { seat: who.seatId, clinic: who.clinicId };
  return platform.store
    .all<Seen>(`${SEEN} ${rest}`, { ...viewer, ...values })
    .map(({ closedAt, dismissedAt, ...alert }) => ({
      ...alert,
      ...(isToOneColleague(alert) && { writer: seatInAlert(platform, alert.toStaffId) }),
      pinned: alert.pinned ?? false,
      archiveReason: closedAt ? "closed" : dismissedAt ? "dismissed" : null,
    }));
}

function listAlerts(call: Call<Staff>) {
  const isArchive = call.query.get("state") === "archived";
  const cursor = call.query.get("cursor");
  const isPaged = isArchive || cursor !== null;
  const length = isPaged ? PAGE_LENGTH : LIST_LENGTH;
  const found = readSeen(
    call,
    `and ${isArchive ? "not" : ""} (closedAt is null and dismissedAt is null)
     and (createdAt, alerts.id) < (:createdAt, :id)
     order by createdAt desc, alerts.id desc limit :limit`,
    { ...readCursor(cursor), limit: length + 1 },
  );
  const items = found.slice(0, length);
  const last = items.at(-1);
  if (!isPaged) return last && found.length > length ? [...items, ...pinnedBefore(call, last)] : items;
  return { items, nextCursor: last && found.length > length ? cursorOf(last) : null };
}

/** One after the other: in one query SQLite would read all of the clinic's older alerts for them. */
const pinnedBefore = (call: Call<Staff>, { createdAt, id }: Notification): Notification[] =>
  call.platform.store
    .all<{ alertId: string }>(
      `select alertId from alertMarks cross join alerts on alerts.id = alertId
       where seatId = ? and pinned and (createdAt, alertId) < (?, ?) order by createdAt desc, alertId desc`,
      ...[call.who.seatId, createdAt, id],
    )
    .flatMap(({ alertId }) =>
      readSeen(call, "and alerts.id = :alertId and closedAt is null and dismissedAt is null", { alertId }),
    );

/** The app builds its first cursor itself in the same way, from the oldest alert that it has. */
const cursorOf = ({ createdAt, id }: Notification) => Buffer.from(`${createdAt}|${id}`).toString("base64url");

function readCursor(cursor: string | null): { createdAt: string; id: string } {
  // Sorts after every time.
  if (!cursor) return { createdAt: "~", id: "" };
  const [createdAt, id] = Buffer.from(cursor, "base64url").toString().split("|");
  if (!createdAt || !id) throw badRequest("cursor");
  return { createdAt, id };
}

function ownAlert(call: Call<Staff>, id: string): Notification {
  const [alert] = readSeen(call, "and alerts.id = :id", { id });
  if (!alert) throw notFound();
  return alert;
}

function markAlert(call: Call<Staff, "/api/staff/notifications/:id">): Notification {
  const { store, clock } = call.platform;
  const alert = ownAlert(call, call.path.id);
  if (call.isRepeated) return alert;
  const { done, pinned } = readGiven(call.body, { done: flag, pinned: flag });
  if (done !== undefined && done !== Boolean(alert.doneAt)) {
    store.update("alerts", alert.id, {
      doneAt: done ? clock.iso() : null,
      doneBy: done ? call.who.seatId : null,
    });
  }
  if (pinned !== undefined) mark(call, alert, "pinned", pinned);
  // What an operator sees in somebody's seat, that person has not read.
  const isOwnLook = done === undefined && pinned === undefined && call.who.operatorEmail === null;
  if (isOwnLook && !alert.readAt) mark(call, alert, "readAt", clock.iso());
  return ownAlert(call, alert.id);
}

/**
 * Clears the alert from the caller's list only, so that nobody misses it because a colleague tidied up. A "direct" alert
 * to one person is closed for everybody when that person clears it.
 */
function clearAlert(call: Call<Staff, "/api/staff/notifications/:id/clear">): Notification {
  const { store, clock } = call.platform;
  const alert = ownAlert(call, call.path.id);
  if (alert.archiveReason) return alert;
  const isOnlyTheirs =
    alert.audience === "direct" &&
    [alert.toStaffId, ...alert.recipients].every((id) => id === call.who.seatId);
  if (isOnlyTheirs) store.update("alerts", alert.id, { closedAt: clock.iso() });
  else mark(call, alert, "dismissedAt", clock.iso());
  return ownAlert(call, alert.id);
}

function mark(
  { platform, who }: Call<Staff>,
  alert: Notification,
  name: "readAt" | "pinned" | "dismissedAt",
  value: string | boolean,
): void {
  platform.store.run(
    `insert into alertMarks (alertId, seatId, ${name}) values (:alertId, :seatId, :value)
     on conflict do update set ${name} = excluded.${name}`,
    { alertId: alert.id, seatId: who.seatId, value },
  );
}
