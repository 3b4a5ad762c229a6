// Arithmetic with days ("2025-03-09") and months ("2025-03"). They are texts whose order is date order. Noon in UTC stands
// for a day, so that no time zone and no change of the clocks can turn it into another one.
import type { DayKey } from "../records/session.ts";

const DAY_KEY = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/;

export const isDayKey = (text: string): boolean => DAY_KEY.test(text);

/** 30 February becomes 2 March. */
export function noonOf(day: DayKey): Date {
  const [year = 0, month = 1, date = 1] = day.split("-").map(Number);
  return new Date(Date.UTC(year, month - 1, date, 12));
}

export function addDays(day: DayKey, count: number): DayKey {
  const noon = noonOf(day);
  noon.setUTCDate(noon.getUTCDate() + count);
  return noon.toISOString().slice(0, 10);
}

export function addMonths(month: string, count: number): string {
  const noon = noonOf(`${month}-01`);
  noon.setUTCMonth(noon.getUTCMonth() + count);
  return noon.toISOString().slice(0, 7);
}

/** How many months the second one is later. */
export function monthsBetween(month: string, other: string): number {
  const count = (each: string) => Number(each.slice(0, 4)) * 12 + Number(each.slice(5, 7));
  return count(other) - count(month);
}

/** The day with the same number in another month, or the last day of that month. */
export function sameDayIn(month: string, day: DayKey): DayKey {
  const last = addDays(`${addMonths(month, 1)}-01`, -1);
  const same = `${month}-${day.slice(8)}`;
  return same < last ? same : last;
}

/** Agreed name. The clinic's week starts on Saturday: 0 for Saturday to 6 for Friday. */
export const weekdayIndex = (day: DayKey): number => (noonOf(day).getUTCDay() + 1) % 7;

/** The Saturday on which the day's week begins. */
export const weekStart = (day: DayKey): DayKey => addDays(day, -weekdayIndex(day));

/** Always six weeks, so that the calendar keeps its height. */
export function monthGrid(month: string): DayKey[][] {
  const start = weekStart(`${month}-01`);
  return Array.from({ length: 6 }, (_, week) =>
    Array.from({ length: 7 }, (_, place) => addDays(start, 7 * week + place)),
  );
}
