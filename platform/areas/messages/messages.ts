// Messages among the staff, and notices from the clinic to its patients.
import {
  AUDIENCES,
  COMMS_TOPICS,
  type CommsMessage,
  LONGEST_NOTICE,
  NOTICE_KINDS,
} from "../../../src/data/records/messages.ts";
import { yearBefore } from "../../core/clinic-time.ts";
import {
  flag,
  instant,
  listOf,
  oneOf,
  optional,
  readFields,
  text,
  textOrNull,
  writtenText,
} from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { Records } from "../../core/records.ts";
import { badRequest, notFound, Refusal } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { IS_AT_WORK, liveSeats } from "../../identity/people.ts";
import { raiseAlert } from "../alerts/alerts.ts";
import { tellPatient } from "../alerts/patient-alerts.ts";
import { patientRecords } from "../patients/patients.ts";
import { nameOfSeat } from "../staff/activity.ts";
import { formerStaffOfClinic } from "../staff/staff.ts";
import { dentist, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * `former` has no column in the table below. `withNames` works it out anew on each read, so it
 * follows who works here now.
 */
const messageRecords = new Records<CommsMessage>("comms", {
  id: true,
  clinicId: true,
  fromId: true,
  fromName: true,
  toId: true,
  audience: true,
  recipients: true,
  patientId: true,
  topic: true,
  body: true,
  bodyAr: true,
  urgent: true,
  resolved: true,
  ref: true,
  replyTo: true,
  createdAt: true,
  former: null,
});

const HAS_LEFT = {
  messageEn: "Not sent: this person no longer works at the clinic.",
  messageAr: "لم تُرسَل الرسالة، لأن هذا الشخص لم يعد يعمل في العيادة.",
};

export const messages: Area = {
  name: "messages",
  tables: `
    create table if not exists comms (
      id text primary key, clinicId text not null references clinics (id), fromId text not null, toId text,
      audience text not null, recipients json not null, patientId text, topic text not null, body text not null,
      bodyAr text not null, urgent boolean not null, resolved boolean not null default false, ref text not null,
      replyTo text, createdAt text not null, archivedAt text,
      -- as it stood; null in messages of earlier versions
      fromName text
    );
    create index if not exists commsOfClinic on comms (clinicId, createdAt);
  `,
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/comms", readYear, { isLong: () => true });
    staff.create("/api/staff/comms", {
      kind: "message",
      make: writeMessage,
      // `make` answers only an id, and the response is built from the stored row, in the same
      // shape as the items of the list.
      read: (call, id) => withName(call, messageRecords.made(call, id)),
    });
    // Flips the stored value and takes nothing from the body, so the same call made twice ends
    // where it began. Whoever can see the message may do it, not just its writer.
    staff.patch("/api/staff/comms/:id", (call) => {
      const { id, resolved } = seenMessage(call, call.path.id);
      return withName(call, messageRecords.change(call, id, { resolved: !resolved }));
    });
    staff.create("/api/staff/notify-patients", {
      kind: "notice",
      make: notifyPatients,
      // A notice has no row of its own. What is left of it are the patients' alerts that carry its
      // id, and `sent` is their number, which may be 0.
      read: (_call, id) => ({ ok: true, sent: readersOf(platform, id) }),
    });
  },
};

/** People keep their name here after they have left the clinic. An operator may sit in the seat of an owner who has left. */
function withNames({ platform, who }: Call<Staff>, messages: CommsMessage[]): CommsMessage[] {
  // One query serves the whole list, however many messages there are.
  const left = platform.store.all<NonNullable<CommsMessage["former"]>>(
    `select id, fullName, fullNameAr from seats where clinicId = ? and id <> ? and not ${IS_AT_WORK}`,
    who.clinicId,
    who.seatId,
  );
  return messages.map((message) => {
    // Whoever sees a direct message is one end of it, and the query above leaves out their own
    // seat, so at most one end can match. Messages to groups have no `toId`, and only their writer
    // can match.
    const former = left.find(({ id }) => id === message.fromId || id === message.toId);
    const fromName = message.fromName ?? nameOfSeat(platform, message.fromId);
    // Spreading `undefined` adds nothing, so `former` is absent, not empty, when nobody has left.
    return { ...message, fromName, ...(former && { former }) };
  });
}

const withName = (call: Call<Staff>, message: CommsMessage): CommsMessage =>
  withNames(call, [message])[0] as CommsMessage;

/** The messages that the caller wrote or received. */
const SEEN = `
  where clinicId = :clinicId and archivedAt is null and (
    fromId = :seatId or toId = :seatId or audience = 'everyone' or (audience = 'all_doctors' and :isDentist)
    or :seatId in (select value from json_each(recipients))
  )`;

/**
 * Reads of messages go through here, so that what a caller may see is decided in one place. `rest`
 * follows the closed condition of `SEEN` as plain SQL, so it has to go on with `and` or `order
 * by`, and what a request sent belongs in `values`.
 */
function seenMessages(call: Call<Staff>, rest: string, values: Record<string, string> = {}) {
  const { platform, who } = call;
  const { clinicId, seatId } = who;
  // Who counts as a dentist is judged at the time of reading, whereas `recipients` was fixed when
  // the message was written.
  const viewer = { clinicId, seatId, isDentist: dentist(who) };
  const found = messageRecords.list(platform, `${SEEN} ${rest}`, { ...viewer, ...values });
  return withNames(call, found);
}

/**
 * `rowid` settles the order of messages written at the same instant.
 */
const NEWEST_FIRST = "order by createdAt desc, rowid desc";

/**
 * The messages of the last 12 months, or of those before an instant, newest first. Years in which nobody wrote are passed
 * over, so an empty answer about earlier ones means that there are none.
 */
function readYear(call: Call<Staff>): CommsMessage[] {
  const { platform, who, query } = call;
  const yearTo = (end?: string) => yearBefore(platform, who.clinicId, end);
  if (!query.has("before")) {
    return seenMessages(call, `and createdAt >= :from ${NEWEST_FIRST}`, { from: yearTo() });
  }
  const { before } = readFields({ before: query.get("before") }, { before: instant });
  // Looks up the newest older message first, to learn whether the year before `before` would be
  // empty.
  const [last] = seenMessages(call, `and createdAt < :before ${NEWEST_FIRST} limit 1`, { before });
  if (!last) return [];
  // With `before` on 1 March 2024 and the last message on 5 January 2024, the year begins around 1
  // March 2023. Had the last one been written on 10 June 2021, that year would be empty, so it is
  // counted back from 10 June 2021 instead.
  const from = yearTo(last.createdAt < yearTo(before) ? last.createdAt : before);
  // The upper end stays `before` even when years are passed over: ending at the time of `last`
  // would leave out that very message.
  return seenMessages(call, `and createdAt >= :from and createdAt < :before ${NEWEST_FIRST}`, {
    from,
    before,
  });
}

/**
 * An unknown id and a message between other people give the same refusal, so the answer does not
 * tell that such a message exists.
 */
function seenMessage(call: Call<Staff>, id: string): CommsMessage {
  const [message] = seenMessages(call, "and id = :id", { id });
  if (!message) throw notFound();
  return message;
}

function writeMessage(call: Call<Staff>): string {
  const { platform, who, body } = call;
  const message = readFields(body, {
    audience: optional(oneOf(...AUDIENCES), "direct" as const),
    patientId: textOrNull(),
    topic: optional(oneOf(...COMMS_TOPICS), "general" as const),
    body: writtenText(),
    urgent: optional(flag, false),
    ref: optional(text(), ""),
    replyTo: textOrNull(),
  });
  const { audience, urgent, patientId, replyTo } = message;
  // The patient and the message replied to are checked before anything is stored.
  if (patientId) patientRecords.own(call, patientId);
  if (replyTo) seenMessage(call, replyTo);
  // Only people who still work here can get a message. One that waited for the network reaches those who are left.
  const colleagues = liveSeats(platform, who.clinicId).map((seat) => seat.id);
  const former = audience === "direct" ? formerStaffOfClinic(platform, who.clinicId) : [];
  // Looks at the raw `toId`, ahead of the check against `colleagues`, which would refuse a former
  // colleague too, but without saying that they have left.
  if (former.some(({ id }) => id === body.toId)) {
    throw new Refusal(400, "bad_request", { detail: "toId", ...HAS_LEFT });
  }
  // For any audience but `direct`, a `toId` in the body is ignored and null is stored.
  const { toId } = audience === "direct" ? readFields(body, { toId: oneOf(...colleagues) }) : { toId: null };
  const named = audience === "some" ? readFields(body, { recipients: listOf(text()) }).recipients : [];
  // If three are named and one has left, the other two get the message. It is refused only when
  // nobody remains.
  const recipients = named.filter((id) => colleagues.includes(id));
  if (audience === "some" && recipients.length === 0) throw badRequest("recipients");
  const id = messageRecords.add(call, {
    ...message,
    fromId: who.seatId,
    fromName: nameOfSeat(platform, who.seatId),
    toId,
    recipients,
    bodyAr: message.body,
    createdAt: platform.clock.iso(),
  });
  // Comes after the row is added, because the alert refers to its id. A direct message is stored
  // with empty `recipients`, but its alert names the one person there.
  raiseAlert(platform, who.clinicId, who.seatId, {
    type: "chat",
    body: message.body,
    ref: id,
    toStaffId: who.seatId,
    audience,
    recipients: toId ? [toId] : recipients,
    urgent,
  });
  return id;
}

/** Reaches the patients who have an active portal account. Answers the notice's id. */
function notifyPatients(call: Call<Staff>): string {
  const { platform, who } = call;
  const { all, ...alert } = readFields(call.body, {
    kind: oneOf(...NOTICE_KINDS),
    body: optional(text(LONGEST_NOTICE), ""),
    bodyAr: optional(text(LONGEST_NOTICE), ""),
    all: optional(flag, false),
  });
  // Either language will do, but spaces alone count as nothing.
  if (!alert.body.trim() && !alert.bodyAr.trim()) throw badRequest("body");
  const chosen = all ? [] : readFields(call.body, { patientIds: listOf(text(), 1) }).patientIds;
  // All ids are checked before the first alert goes out, so one wrong id stops the whole notice
  // instead of leaving it half sent.
  for (const id of chosen) patientRecords.own(call, id);
  // Chosen patients without an active account drop out here without an error. With `all`, the
  // empty `chosen` does not matter.
  const reached = platform.store.all<{ patientId: string }>(
    `select patientId from portalUsers join patients on patients.id = patientId
     where portalUsers.clinicId = :clinicId and status = 'active'
       and portalUsers.archivedAt is null and patients.archivedAt is null
       and (:all or patientId in (select value from json_each(:chosen)))`,
    { clinicId: who.clinicId, all, chosen: JSON.stringify(chosen) },
  );
  const noticeId = crypto.randomUUID();
  // The alerts share one `noticeId`, by which `readersOf` counts them afterwards.
  for (const { patientId } of reached) tellPatient(platform, who.clinicId, patientId, { ...alert, noticeId });
  return noticeId;
}

const readersOf = ({ store }: Platform, noticeId: string): number =>
  store.all("select 1 from patientAlerts where noticeId = ?", noticeId).length;
