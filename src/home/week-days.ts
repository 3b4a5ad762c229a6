// The seven days of the home's strip, from the clinic's today on.
import type { Reservation } from "../data/records/bookings.ts";
import type { DayKey } from "../data/records/session.ts";
import { isArrivedStatus } from "../data/tables/reservation-status.ts";
import { dayKeyOf, weekdayIndex } from "../staff-kit/board/days.ts";

export type DayCell = {
  key: DayKey;
  dayOfMonth: number;
  /** 0 for Saturday. */
  weekday: number;
  /** Of all bookings, whatever their status. */
  count: number;
  hasArrivals: boolean;
};

const DAY_MS = 24 * 60 * 60 * 1000;

/** Counts in days of UTC, so that neither the device's zone nor daylight saving time repeats or skips one. */
export function weekDays(reservations: Reservation[], zone: string, today: DayKey): DayCell[] {
  const days = Array.from({ length: 7 }, (_, ahead): DayCell => {
    const key = new Date(Date.parse(today) + ahead * DAY_MS).toISOString().slice(0, 10);
    return { key, dayOfMonth: +key.slice(8), weekday: weekdayIndex(key), count: 0, hasArrivals: false };
  });
  const byKey = new Map(days.map((day) => [day.key, day]));
  for (const booking of reservations) {
    const day = byKey.get(dayKeyOf(booking, zone));
    if (!day) continue;
    day.count += 1;
    day.hasArrivals ||= isArrivedStatus(booking.status);
  }
  return days;
}
