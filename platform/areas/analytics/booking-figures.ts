// Where bookings come from, and which ones were missed.
import { type AnalyticsReport, MISSED_STATUSES } from "../../../src/data/records/analytics.ts";
import { yearBefore } from "../../core/clinic-time.ts";
import type { Call } from "../../core/route.ts";
import { sqlList } from "../../core/store.ts";
import type { Staff } from "../staff/staff-access.ts";
import { findBookedSince } from "./booked-since.ts";
import { percent } from "./percent.ts";

/**
 * websiteOf is a function and not a figure, so that a caller can ask about other months than those
 * counted here without a second query.
 */
type Counts = Pick<AnalyticsReport, "bySource" | "bookingsTotal" | "websiteShare"> & {
  /** The number of website bookings in these months. */
  websiteOf(months: string[]): number;
};

/** A booking counts in the month of its appointment, whatever became of it. */
export function countBookings({ platform, who }: Call<Staff>, months: string[]): Counts {
  // The rows cover every month of the clinic, not only those asked for, because websiteOf may need
  // the others. "is" gives 0 for a booking without a channel, where "=" would give null, and a
  // month with only such bookings would then sum to null.
  const rows = platform.store.all<{ month: string; booked: number; website: number }>(
    `select substr(dayKey, 1, 7) as month, count(*) as booked, sum(channel is 'website') as website
     from reservations where clinicId = ? and archivedAt is null group by 1`,
    who.clinicId,
  );
  const sumOf = (column: "booked" | "website", some: string[]) =>
    rows.filter(({ month }) => some.includes(month)).reduce((sum, row) => sum + row[column], 0);
  const bookingsTotal = sumOf("booked", months);
  const website = sumOf("website", months);
  const source = (key: AnalyticsReport["bySource"][number]["key"], color: string, count: number) => ({
    key,
    color,
    count,
    pct: percent(count, bookingsTotal),
  });
  // The counts add up to bookingsTotal: of 10 bookings with 4 from the website, reception gets 6.
  // A booking without a channel is therefore reception's too.
  return {
    bySource: [
      source("website", "#2f6f97", website),
      source("reception", "#8a6012", bookingsTotal - website),
      // Staff don't note whether a patient called or came by, so all their bookings count as reception's.
      source("phone", "#237a50", 0),
    ],
    bookingsTotal,
    websiteShare: percent(website, bookingsTotal),
    websiteOf: (some) => sumOf("website", some),
  };
}

type Miss = AnalyticsReport["misses"][number];

/** The missed bookings of the last 12 months, latest first: the staff may still call these patients. */
export function missedBookings(call: Call<Staff>): Miss[] {
  const { platform, who } = call;
  const { store } = platform;
  const { clinicId } = who;
  // A replacement counts whatever its own date or status, as long as it isn't archived.
  const rebooked = store.all<{ id: string }>(
    "select rebookedFromId as id from reservations where clinicId = ? and rebookedFromId is not null and archivedAt is null",
    clinicId,
  );
  const inItsPlace = new Set(rebooked.map(({ id }) => id));
  const from = yearBefore(platform, clinicId);
  // This must start at the same instant as the query below. With a later start, the earliest
  // misses would be listed but never looked up, and so stay unresolved.
  const bookedSince = findBookedSince(call, from);
  // missCount has no date limit: a patient who missed one booking two years ago and one last month
  // shows 2, though only the latter is listed. Without a patient's file there is nothing to count
  // by, so the booking counts as 1. The id settles the order of bookings at the same time.
  const misses = store.all<Omit<Miss, "scamRisk" | "resolved"> & { scamRisk: boolean | null }>(
    `select reservations.id, name, nameAr, reservations.mobilePhone, slotStart, status, patientId, scamRisk,
       case when patients.id is null then 1 else (
         select count(*) from reservations as other
         where (other.patientId = patients.id or other.bookedInPortalOf = patients.id and other.perhapsOf = patients.id)
           and status in ${sqlList(MISSED_STATUSES)} and archivedAt is null
       ) end as missCount,
       serviceId, assignedClinicianId, chiefComplaint
     from reservations left join patients on patients.id = coalesce(patientId, perhapsOf)
     where reservations.clinicId = :clinicId and slotStart >= :from
       and status in ${sqlList(MISSED_STATUSES)} and reservations.archivedAt is null
     order by slotStart desc, reservations.id`,
    { clinicId, from },
  );
  // Both lookups are needed. findBookedSince accepts only bookings at the same time or later, so a
  // 10:00 booking replaced by one at 9:00 is resolved through rebookedFromId alone.
  return misses.map((miss) => ({
    ...miss,
    scamRisk: miss.scamRisk ?? false,
    resolved: inItsPlace.has(miss.id) || bookedSince.has(miss.id),
  }));
}
