// Which bookings are read for a month of the calendar. These are whole weeks, from Saturday on. This week and the next
// ones are always among them, because the home page shows them.
import type { Iso } from "../records/session.ts";
import { spanOfDays, todayKeyInTz } from "./clinic-days.ts";
import { addDays, addMonths, weekStart } from "./day-keys.ts";

/** 0 is the current month. Days are those of the clinic, wherever the device is. */
export function reservationsWindow(monthOffset: number, zone: string): { from: Iso; to: Iso } {
  const today = todayKeyInTz(zone);
  const thisWeek = weekStart(today);
  const month = weekStart(`${addMonths(today.slice(0, 7), monthOffset)}-01`);
  const [first = ""] = [thisWeek, month].sort();
  const [, end = ""] = [addDays(thisWeek, 21), addDays(month, 42)].sort();
  return spanOfDays(addDays(first, -7), addDays(end, 7), zone);
}

const SOME_DAYS_MS = 7 * 86_400_000;

/**
 * Whether a clinic may have thousands of bookings in this time. The app reads them when nothing else is on the line, and the
 * platform on a thread that others don't wait for.
 */
export const isLongSpan = ({ from = "", to = "" }: { from?: Iso; to?: Iso }): boolean =>
  !(Date.parse(to) - Date.parse(from) <= SOME_DAYS_MS);
