// Which bookings are read for a month of the calendar. These are whole weeks, from Saturday on. This week and the next
// ones are always among them, because the home page shows them.
import type { Iso } from "../records/session.ts";

/** 0 is the current month. Days are those of the device. */
export function reservationsWindow(monthOffset: number): { from: Iso; to: Iso } {
  const now = new Date();
  const thisWeek = weekStart(now);
  const month = weekStart(new Date(now.getFullYear(), now.getMonth() + monthOffset, 1));
  const from = Math.min(+addDays(thisWeek, -7), +addDays(month, -7));
  const to = Math.max(+addDays(thisWeek, 21 + 7), +addDays(month, 42 + 7));
  return { from: new Date(from).toISOString(), to: new Date(to).toISOString() };
}

const weekStart = (day: Date): Date => addDays(day, -((day.getDay() + 1) % 7));

/** Midnight, also after a night in which the clocks changed. */
const addDays = (day: Date, days: number): Date =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);
