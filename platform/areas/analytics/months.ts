// Calendar months, written "2025-03".
import { formatsIn } from "../../../src/data/tables/date-formats.ts";
import type { Lang } from "../../../src/data/tables/in-language.ts";

/**
 * Works in UTC from the month's first day, so that no time zone or shorter month can move the
 * result. `by` may be negative and cross a year: "2025-01" by -1 becomes "2024-12".
 */
export function shiftMonth(month: string, by: number): string {
  const date = new Date(`${month}-01T00:00:00Z`);
  date.setUTCMonth(date.getUTCMonth() + by);
  return date.toISOString().slice(0, 7);
}

export const monthsFrom = (first: string, count: number): string[] =>
  Array.from({ length: count }, (_, index) => shiftMonth(first, index));

export function daysOfMonth(month: string): string[] {
  const [year = 0, number] = month.split("-").map(Number);
  // Day 0 is the last day of the month before. `Date.UTC` counts months from 0 and `number` from
  // 1, so "2025-02" asks for day 0 of March and gets 28.
  const count = new Date(Date.UTC(year, number ?? 0, 0)).getUTCDate();
  return Array.from({ length: count }, (_, index) => `${month}-${String(index + 1).padStart(2, "0")}`);
}

export const monthOfDay = (day: string): string => day.slice(0, 7);

const MONTH_NAMES = formatsIn({ month: "short" });

/** "Mar", "مارس" */
export const monthName = (month: string, lang: Lang): string =>
  MONTH_NAMES[lang].format(new Date(`${month}-01`));
