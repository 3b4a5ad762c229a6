// The seven days of the home's strip, from the clinic's today on.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";
import { addDays, weekdayIndex } from "../../data/tables/day-keys.ts";
import { isArrivedStatus } from "../../data/tables/reservation-status.ts";
import { dayKeyOf } from "../staff-kit/board/days.ts";
import type { Knowledge } from "./home-board.ts";

export type DayCell = {
  key: DayKey;
  /**
   * Read from the key after its year and month, so "2025-04-01" gives 1.
   */
  dayOfMonth: number;
  /** 0 for Saturday. */
  weekday: number;
  /** Of all bookings, whatever their status. */
  count: number;
  hasArrivals: boolean;
  /** Of its bookings. */
  knowledge: Knowledge;
};

/**
 * Makes the seven cells first and then counts the bookings into them, so a day without bookings
 * still has its cell, with a count of 0.
 */
export function weekDays(
  reservations: Reservation[],
  zone: string,
  today: DayKey,
  knowledgeOf: (day: DayKey) => Knowledge,
): DayCell[] {
  const days = Array.from({ length: 7 }, (_, ahead): DayCell => {
    const key = addDays(today, ahead);
    return {
      ...{ key, dayOfMonth: +key.slice(8), weekday: weekdayIndex(key) },
      ...{ count: 0, hasArrivals: false, knowledge: knowledgeOf(key) },
    };
  });
  // The map holds the same cell objects as the array, so counting through it changes what is
  // returned.
  const byKey = new Map(days.map((day) => [day.key, day]));
  for (const booking of reservations) {
    const day = byKey.get(dayKeyOf(booking, zone));
    // The reservations may reach beyond the strip; those on other days are skipped.
    if (!day) continue;
    day.count += 1;
    day.hasArrivals ||= isArrivedStatus(booking.status);
  }
  return days;
}
