// With which dentist a patient was last. Prescriptions name them, and what reception bills is theirs.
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
  zone: string;
};

/**
 * Undefined when the patient hasn't been here, and null when nobody knows who saw them: they were booked with any dentist. The
 * visit names the clinic's owner then, and the first dentist after a change, so on the day of a booking that is what counts.
 */
export function lastDentistOf(
  { visits, bookings, staff, zone }: Known,
  now = clinicNow(),
): Id | null | undefined {
  const dayOf = (time: string | number) => dayKeyInTz(time, zone);
  const receptionists = staff.flatMap(({ id, role }) => (role === "receptionist" ? [id] : []));
  const [visit] = visits
    .filter(({ clinicianId }) => !receptionists.includes(clinicianId))
    .map(({ visitDate, createdAt, clinicianId }) => ({ day: dayOf(visitDate || createdAt), clinicianId }))
    .filter(({ day }) => day <= dayOf(now))
    .sort((one, other) => other.day.localeCompare(one.day));
  const [booking] = bookings
    .filter(({ status }) => isArrivedStatus(status))
    .sort((one, other) => other.slotStart.localeCompare(one.slotStart));
  const isBooked = booking && (!visit || dayOf(booking.slotStart) >= visit.day);
  return isBooked ? booking.assignedClinicianId : visit?.clinicianId;
}

/** Whose a visit is that reception adds. Patients who haven't been here belong to the dentist of their booking. */
export function dentistToBill(known: Known, now = clinicNow()): Id | null | undefined {
  const last = lastDentistOf(known, now);
  if (last !== undefined) return last;
  const distance = ({ slotStart }: Reservation) => Math.abs(Date.parse(slotStart) - now);
  const [nearest] = known.bookings
    .filter(({ status, assignedClinicianId }) => status === "booked" && assignedClinicianId)
    .sort((one, other) => distance(one) - distance(other));
  return nearest?.assignedClinicianId;
}
