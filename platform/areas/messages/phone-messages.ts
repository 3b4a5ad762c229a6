// Messages to the phones of people who have booked, and the owner's report of them.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import {
  type DentistUsage,
  type MessageCounts,
  USAGE_PERIODS,
  type UsagePeriod,
  type WhatsAppUsage,
} from "../../../src/data/records/message-usage.ts";
import type { DayKey } from "../../../src/data/records/session.ts";
import { localInputToISO } from "../../../src/data/tables/clinic-days.ts";
import { weekStart } from "../../../src/data/tables/day-keys.ts";
import { parsePhone, phoneKey } from "../../../src/data/tables/phones.ts";
import { clinicToday, clinicZone } from "../../core/clinic-time.ts";
import { oneOf, readFields } from "../../core/fields.ts";
import { send } from "../../core/outbox.ts";
import type { Area, Platform } from "../../core/platform.ts";
import type { Call } from "../../core/route.ts";
import { IS_AT_WORK } from "../../identity/people.ts";
import { owner, type Staff, staffRoutes } from "../staff/staff-access.ts";

/**
 * Each attempt to reach a phone becomes one row of phoneMessages, and the owner's report is
 * counted from those rows alone. messagePhone writes the row and fills exactly one of sentAt and
 * failedAt; countMessages later groups the clinic's rows by the seat that holds the booking. The
 * outcome isn't stored as a status: it follows from which of the time columns are null, because
 * count(column) in SQL skips nulls. A new outcome therefore needs a column of its own and a place
 * in the query, in NONE and in add.
 */
export const phoneMessages: Area = {
  name: "phone-messages",
  tables: `
    create table if not exists phoneMessages (
      id text primary key, clinicId text not null references clinics (id),
      reservationId text not null references reservations (id), phone text not null, body text not null,
      createdAt text not null, sentAt text, failedAt text,
      -- a messaging service would report these two; there is none on this machine
      deliveredAt text, readAt text
    );
    create index if not exists messagesOfReservation on phoneMessages (reservationId);
    create index if not exists phoneMessagesOfClinic on phoneMessages (clinicId, createdAt);
  `,
  routes(app, platform) {
    staffRoutes(app, platform).get("/api/staff/whatsapp/usage", countMessages, { may: owner });
  },
};

/** Fails, and is noted as failed, when the booking has no phone number that exists. */
export function messagePhone(
  platform: Platform,
  clinicId: string,
  { id, mobilePhone }: Reservation,
  body: string,
): void {
  // Read once, so that createdAt and the time of sending or failing are the same instant.
  const now = platform.clock.iso();
  const phone = parsePhone(phoneKey(mobilePhone));
  // A number that can't be parsed is skipped without an error, and the row below records the
  // failure. The message goes to the canonical number, while the row keeps the number as the
  // booking has it. If send throws, no row is written.
  if (phone.ok) send(platform, "message", phone.canonical, { body });
  platform.store.insert("phoneMessages", {
    id: crypto.randomUUID(),
    clinicId,
    reservationId: id,
    phone: mobilePhone,
    body,
    createdAt: now,
    [phone.ok ? "sentAt" : "failedAt"]: now,
  });
}

/**
 * The periods follow the calendar and don't roll back from today: on 2025-03-09 a month starts at
 * 2025-03-01 and a year at 2025-01-01. The slices rely on day keys written as YYYY-MM-DD.
 */
const firstDays: Record<UsagePeriod, (today: DayKey) => DayKey | ""> = {
  day: (today) => today,
  week: weekStart,
  month: (today) => `${today.slice(0, 7)}-01`,
  year: (today) => `${today.slice(0, 4)}-01-01`,
  all: () => "",
};

/**
 * Stands in for a clinician without messages and starts the sum. The one object is shared, so
 * nothing may change it in place.
 */
const NONE: MessageCounts = { attempted: 0, sent: 0, delivered: 0, read: 0, failed: 0 };

/** A message counts for the clinician who has the booking now. */
function countMessages({ platform, who, query }: Call<Staff>): WhatsAppUsage {
  const { store } = platform;
  const { clinicId } = who;
  const { period } = readFields(Object.fromEntries(query), { period: oneOf(...USAGE_PERIODS) });
  const timezone = clinicZone(platform, clinicId);
  // Today and the start of the period are days of the clinic's own time zone, so midnight has to
  // be converted before it can be compared with createdAt.
  const toDayKey = clinicToday(platform, clinicId);
  const fromDayKey = firstDays[period](toDayKey);

  // The left join keeps messages of bookings without a clinician; they form the group whose seatId
  // is null. A message with readAt but no deliveredAt still counts as delivered, through coalesce.
  const rows = store.all<MessageCounts & { seatId: string | null }>(
    `select seats.id as seatId, count(*) as attempted, count(sentAt) as sent,
       count(coalesce(deliveredAt, readAt)) as delivered, count(readAt) as read, count(failedAt) as failed
     from phoneMessages join reservations on reservations.id = reservationId
       left join seats on seats.id = assignedClinicianId
     where phoneMessages.clinicId = ? and phoneMessages.createdAt >= ? group by seats.id`,
    clinicId,
    // An empty text comes before every instant.
    localInputToISO(`${fromDayKey}T00:00`, timezone) ?? "",
  );
  // The null key also goes into the JSON list below, where it equals no seat's id, so those
  // messages show up only as unattributed.
  const counts = new Map(rows.map(({ seatId, ...count }) => [seatId, count]));

  // Those who have left the clinic come last, and only with messages: without them the sum would be wrong.
  const dentists = store.all<Omit<DentistUsage, keyof MessageCounts>>(
    `select id, fullName, fullNameAr, specialty, specialtyAr, coalesce(avatar, '') as avatar from seats
     where clinicId = ? and (role = 'clinician' and ${IS_AT_WORK} or id in (select value from json_each(?)))
     order by not ${IS_AT_WORK}, seatOrder`,
    clinicId,
    JSON.stringify([...counts.keys()]),
  );
  // The totals include the null group: seats with 3 and 2 messages and 1 unattributed give 6
  // attempted.
  return {
    dentists: dentists.map((dentist) => ({ ...dentist, ...(counts.get(dentist.id) ?? NONE) })),
    totals: [...counts.values()].reduce(add, NONE),
    unattributed: counts.get(null) ?? NONE,
    truncated: false,
    timezone,
    fromDayKey,
    toDayKey,
  };
}

/**
 * Returns a new object, which keeps NONE at zero when reduce starts from it.
 */
const add = (a: MessageCounts, b: MessageCounts): MessageCounts => ({
  attempted: a.attempted + b.attempted,
  sent: a.sent + b.sent,
  delivered: a.delivered + b.delivered,
  read: a.read + b.read,
  failed: a.failed + b.failed,
});
