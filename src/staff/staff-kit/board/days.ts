// Days of the appointment book, as the home screen and the bookings screen name them. A day key stands for a day on
// the clinic's calendar, wherever the device is.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { dayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { noonOf, weekdayIndex } from "../../../data/tables/day-keys.ts";

/** The clinic's week begins on Saturday. */
export const DAY_ABBR_EN = ["Sat", "Sun", "Mon", "Tue", "Wed", "Thu", "Fri"];
export const DAY_ABBR_AR = ["سبت", "أحد", "اثنين", "ثلاثاء", "أربعاء", "خميس", "جمعة"];

const MONTHS = formatsIn({ month: "long" });

/** "Sat · 4 January", with Latin digits in Arabic too. */
export function dayLabel(day: DayKey, isAr: boolean): string {
  const date = noonOf(day);
  const weekday = (isAr ? DAY_ABBR_AR : DAY_ABBR_EN)[weekdayIndex(day)];
  const month = MONTHS[isAr ? "ar" : "en"].format(date);
  return `${weekday} · ${date.getUTCDate()} ${month}`;
}

export const dayKeyOf = ({ dayKey, slotStart }: Reservation, zone: string): DayKey =>
  dayKey || dayKeyInTz(slotStart, zone);

/** Leads to the booking in the appointment book. With `isToEdit`, what changes it opens there too. */
export const linkToBooking = (booking: Reservation, zone: string, isToEdit = false): string =>
  `/app/reservations?date=${dayKeyOf(booking, zone)}&res=${booking.id}${isToEdit ? "&edit=1" : ""}`;

/** Opens a new booking for this patient in the appointment book, on today's list. */
export const linkToBookToday = (patientId: Id): string => `/app/reservations?patient=${patientId}`;

/** The earliest first. */
export const byStart = (bookings: Reservation[]): Reservation[] =>
  bookings.toSorted((one, other) => Date.parse(one.slotStart) - Date.parse(other.slotStart));
