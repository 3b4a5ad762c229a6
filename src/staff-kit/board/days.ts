// Days of the appointment book, as the home screen and the bookings screen name them. A day key stands for a day on
// the clinic's calendar, wherever the device is.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import { dayKeyInTz } from "../../data/tables/clinic-days.ts";
import { daysFromSaturday } from "../../data/tables/day-keys.ts";

/** The clinic's week begins on Saturday. */
export const DAY_ABBR_EN = ["Sat", "Sun", "Mon", "Tue", "Wed", "Thu", "Fri"];
export const DAY_ABBR_AR = ["سبت", "أحد", "اثنين", "ثلاثاء", "أربعاء", "خميس", "جمعة"];

const MONTHS_EN = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];
const MONTHS_AR = [
  "يناير",
  "فبراير",
  "مارس",
  "أبريل",
  "مايو",
  "يونيو",
  "يوليو",
  "أغسطس",
  "سبتمبر",
  "أكتوبر",
  "نوفمبر",
  "ديسمبر",
];

/** "January 2025", of the month "2025-01" */
export function monthTitle(month: string, isAr: boolean): string {
  const [year, number] = month.split("-").map(Number);
  return `${(isAr ? MONTHS_AR : MONTHS_EN)[Number(number) - 1]} ${year}`;
}

/** "Sat · 4 January", with Latin digits in Arabic too. */
export function dayLabel(day: DayKey, isAr: boolean): string {
  const date = new Date(day);
  const weekday = (isAr ? DAY_ABBR_AR : DAY_ABBR_EN)[daysFromSaturday(day)];
  const month = (isAr ? MONTHS_AR : MONTHS_EN)[date.getUTCMonth()];
  return `${weekday} · ${date.getUTCDate()} ${month}`;
}

export const dayKeyOf = ({ dayKey, slotStart }: Reservation, zone: string): DayKey =>
  dayKey || dayKeyInTz(slotStart, zone);

/** The earliest first. */
export const byStart = (bookings: Reservation[]): Reservation[] =>
  bookings.toSorted((one, other) => Date.parse(one.slotStart) - Date.parse(other.slotStart));
