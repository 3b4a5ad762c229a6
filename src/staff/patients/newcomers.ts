// People who have been booked, but have no file yet. The list of patients doesn't know them.
import type { Reservation } from "../../data/records/bookings.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { DayKey } from "../../data/records/session.ts";
import { namesAgree } from "../../data/tables/names-agree.ts";
import { phoneKey } from "../../data/tables/phones.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";
import { searchFor } from "../../data/tables/search-text.ts";
import { byStart, dayKeyOf } from "../staff-kit/board/days.ts";

/** Their next booking or request, from today on, if its name or phone is what was typed. */
export function findNewcomer(
  bookings: Reservation[],
  typed: string,
  today: DayKey,
  zone: string,
): Reservation | undefined {
  const isFound = searchFor(typed);
  return byStart(bookings).find(
    (booking) =>
      !booking.patientId &&
      (booking.status === "booked" || booking.status === "requested") &&
      dayKeyOf(booking, zone) >= today &&
      isFound({ ...booking, fullName: booking.name, fullNameAr: booking.nameAr }),
  );
}

/**
 * Whether one of the bookings is for the patient whose file was made just now. It gets the file when they arrive, or staff
 * choose it if they have arrived already.
 */
export const isBookedAmong = (
  bookings: Reservation[],
  { fullName, mobilePhone }: Pick<Patient, "fullName" | "mobilePhone">,
): boolean =>
  bookings.some(
    ({ patientId, status, name, nameAr, ...booking }) =>
      !patientId &&
      (status === "booked" || isArrivedStatus(status)) &&
      phoneKey(booking.mobilePhone) === phoneKey(mobilePhone) &&
      namesAgree([name, nameAr], [fullName]),
  );
