// How booking hours name days and times.
import type { BookingHours } from "../records/bookings.ts";

export type Weekday = keyof BookingHours["days"];

/** Sunday first, as `Date` counts them. */
export const WEEKDAYS: Weekday[] = ["sun", "mon", "tue", "wed", "thu", "fri", "sat"];

/** So many minutes after midnight: "14:15". */
export const clockTime = (minutes: number): string =>
  [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, "0")).join(":");
