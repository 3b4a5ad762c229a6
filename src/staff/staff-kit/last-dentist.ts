// Which dentist a patient's papers and bills are from. Dentists sign what they prescribe. What reception prints and bills is
// from the dentist who saw the patient last, or is about to see them today.
import type { Reservation } from "../../data/records/bookings.ts";
import type { Visit } from "../../data/records/patients.ts";
import type { Id, StaffMember } from "../../data/records/session.ts";
import { clinicNow } from "../../data/requests/clinic-clock.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";

type Known = {
  /** Of the patient. */
  visits: Visit[];
  bookings: Reservation[];
  staff: StaffMember[];
  /** Who is signed in. */
  me: Id;
  zone: string;
};

/** Those that took place, the latest first. In a receptionist's name there are only bills. */
function pastVisits({ visits, staff, zone }: Known, now: number) {
  const receptionists = staff.flatMap(({ id, role }) => (role === "receptionist" ? [id] : []));
  return visits
    .filter(({ clinicianId }) => !receptionists.includes(clinicianId))
    .map(({ visitDate, createdAt, clinicianId }) => ({
      day: dayKeyInTz(visitDate || createdAt, zone),
      clinicianId,
    }))
    .filter(({ day }) => day <= dayKeyInTz(now, zone))
    .sort((one, other) => other.day.localeCompare(one.day));
}

/**
 * Undefined when the patient hasn't been here, and null when nobody knows who saw them: they were booked with any dentist. The
 * visit names the clinic's owner then, and the first dentist after a change, so on the day of a booking that is what counts.
 * But dentists may add a visit of their own on that day, and what they print themselves is theirs.
 */
export function lastDentistOf(known: Known, now = clinicNow()): Id | null | undefined {
  const { bookings, me, zone } = known;
  const visits = pastVisits(known, now);
  const [latest] = visits;
  if (visits.some(({ day, clinicianId }) => day === latest?.day && clinicianId === me)) return me;
  const [booking] = bookings
    .filter(({ status }) => isArrivedStatus(status))
    .sort((one, other) => other.slotStart.localeCompare(one.slotStart));
  const isBooked = booking && (!latest || dayKeyInTz(booking.slotStart, zone) >= latest.day);
  return isBooked ? booking.assignedClinicianId : latest?.clinicianId;
}

/**
 * Whom a prescription names. `bookedWith`: the dentist of the booking that is printed. Dentists who are signed in prescribe
 * themselves, unless the patient is here today for a colleague and they have added no visit of their own.
 */
export function prescriberOf(known: Known, bookedWith: Id | null | undefined, now = clinicNow()) {
  const { visits, bookings, staff, me, zone } = known;
  const memberOf = (wanted: Id | null | undefined) => staff.find(({ id }) => id === wanted);
  const isDesk = memberOf(me)?.role === "receptionist";
  // The booking's dentist may have left the clinic. Then whoever prescribes signs.
  if (bookedWith && (isDesk || memberOf(bookedWith))) return memberOf(bookedWith);
  if (isDesk) return memberOf(lastDentistOf(known, now));
  // Somebody who came early is here for a later day's booking.
  const isFromToday = (time: string) => dayKeyInTz(time, zone) >= dayKeyInTz(now, zone);
  const ofToday = {
    ...known,
    visits: visits.filter(
      (visit) => visit.clinicianId === me && isFromToday(visit.visitDate || visit.createdAt),
    ),
    bookings: bookings.filter(({ slotStart }) => isFromToday(slotStart)),
  };
  return memberOf(lastDentistOf(ofToday, now)) ?? memberOf(me);
}

/**
 * Whose a visit is that reception adds; undefined for the clinic's owner. Reception may bill patients before it presses "Arrived":
 * then they are here for whom they are booked with. Dentists who have left get no new ones.
 */
export function dentistToBill(known: Known, now = clinicNow()): Id | undefined {
  const { bookings, staff, zone } = known;
  const isToday = ({ slotStart }: Reservation) => dayKeyInTz(slotStart, zone) === dayKeyInTz(now, zone);
  const distance = ({ slotStart }: Reservation) => Math.abs(Date.parse(slotStart) - now);
  const open = bookings
    .filter(({ status }) => status === "booked")
    .sort((one, other) => distance(one) - distance(other));
  const [latest] = pastVisits(known, now);
  const isSeen =
    latest?.day === dayKeyInTz(now, zone) ||
    bookings.some((booking) => isArrivedStatus(booking.status) && isToday(booking));
  return [
    isSeen ? null : open.find(isToday)?.assignedClinicianId,
    lastDentistOf(known, now),
    latest?.clinicianId,
    open.find(({ assignedClinicianId }) => assignedClinicianId)?.assignedClinicianId,
  ].find((wanted): wanted is Id => staff.some(({ id, role }) => id === wanted && role === "clinician"));
}
