// Patients who missed or canceled a booking need no call if they have a later one.
import { MISSED_STATUSES } from "../../../src/data/records/analytics.ts";
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { TIME_TAKING } from "../../../src/data/tables/reservation-status.ts";
import { foldName } from "../../../src/data/tables/search-text.ts";
import type { Call } from "../../core/route.ts";
import { sqlList } from "../../core/store.ts";
import type { Staff } from "../staff/staff-access.ts";

type Booking = Pick<Reservation, "id" | "patientId" | "name" | "nameAr" | "slotStart"> & {
  /** Their phone number, or their file as long as staff are asked whether they booked for a relative. */
  bookedBy: string | null;
  refusedPatientId: string | null;
  isMissed: 0 | 1;
};

const IS_MISSED = `status in ${sqlList(MISSED_STATUSES)}`;

/** Answers the ids of the missed and canceled bookings whose patients have a later one. It looks at bookings from `first` on. */
export function findBookedSince({ platform, who }: Call<Staff>, first: string): Set<string> {
  // Only bookings of patients who have missed one are read: after years that is several times faster.
  // A booking that may be for a relative has the name and phone of whoever made it. So it is compared only with others like it.
  const bookings = platform.store.all<Booking>(
    `with recent as (select * from reservations where clinicId = ? and slotStart >= ? and archivedAt is null),
       missed as materialized (select patientId, phoneKey from recent where ${IS_MISSED})
     select id, patientId, name, nameAr, slotStart, coalesce(perhapsOf, phoneKey) as bookedBy,
       refusedPatientId, ${IS_MISSED} as isMissed
     from recent
     where (${IS_MISSED} or status in ${sqlList(TIME_TAKING)})
       and (patientId in (select patientId from missed) or phoneKey in (select phoneKey from missed))`,
    who.clinicId,
    first,
  );
  const kept = bookings
    .filter(({ isMissed }) => !isMissed)
    .flatMap((booking) => marksOf(booking).map((mark) => ({ ...booking, mark })));
  const withMark = Map.groupBy(kept, ({ mark }) => mark);
  const isBookedSince = (missed: Booking) => {
    // Somebody may have had two bookings for one time, of which only one was canceled.
    const isLater = (other: Booking) => other.slotStart >= missed.slotStart && haveOnePatient(missed, other);
    return marksOf(missed).some((mark) => withMark.get(mark)?.some(isLater));
  };
  return new Set(bookings.filter((one) => one.isMissed && isBookedSince(one)).map(({ id }) => id));
}

/** A patient's bookings are found by their file, and by their phone together with the whole name. */
function marksOf({ patientId, bookedBy, name, nameAr }: Booking): string[] {
  const names = bookedBy === null ? [] : [name, nameAr].map(foldName).filter(Boolean);
  return [...(patientId ? [patientId] : []), ...names.map((name) => `${bookedBy} ${name}`)];
}

/** Two files are two people, whatever their names. If only one booking has a file, staff may have refused it for the other. */
function haveOnePatient(one: Booking, other: Booking): boolean {
  if (one.patientId && other.patientId) return one.patientId === other.patientId;
  const file = one.patientId ?? other.patientId;
  return !file || (one.refusedPatientId !== file && other.refusedPatientId !== file);
}
