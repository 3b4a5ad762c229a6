// A clinic's day is the calendar day in the clinic's own zone, wherever the device or the server stands. The zone is
// `Clinic.timezone`, or the default when that is empty.
import type { DayKey, Iso } from "../records/session.ts";

export const DEFAULT_CLINIC_TZ = "Asia/Baghdad";

/** An instant: an ISO text, a `Date`, or milliseconds since the epoch. */
export type Time = string | number | Date;

type Fields = Record<"year" | "month" | "day" | "hour" | "minute" | "second", string>;

// Formatters are costly to make, and calendars ask for the day of every booking.
const formatters = new Map<string, Intl.DateTimeFormat>();

/** What the zone's calendar and clocks show. Throws a `RangeError` for an invalid time or an unknown zone. */
function fieldsInTz(time: Time, zone: string): Fields {
  let formatter = formatters.get(zone);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat("en-GB", {
      timeZone: zone,
      year: "numeric",
      month: "2-digit",
      day: "2-digit",
      hour: "2-digit",
      minute: "2-digit",
      second: "2-digit",
      hourCycle: "h23",
    });
    formatters.set(zone, formatter);
  }
  const parts = formatter.formatToParts(new Date(time));
  return Object.fromEntries(parts.map(({ type, value }) => [type, value])) as Fields;
}

export function dayKeyInTz(time: Time, zone: string): string {
  const { year, month, day } = fieldsInTz(time, zone);
  return `${year}-${month}-${day}`;
}

export const todayKeyInTz = (zone: string): string => dayKeyInTz(Date.now(), zone);

/** The value of a date-and-time input, "2025-03-09T14:05"; empty for an invalid time. */
export function toDateTimeInputInTz(time: Time, zone: string): string {
  if (isInvalid(time)) return "";
  const { year, month, day, hour, minute } = fieldsInTz(time, zone);
  return `${year}-${month}-${day}T${hour}:${minute}`;
}

/** "09/03/2025 · 14:05"; empty for an invalid time. */
export function fmtDateTimeInTz(time: Time, zone: string): string {
  if (isInvalid(time)) return "";
  const { year, month, day, hour, minute } = fieldsInTz(time, zone);
  return `${day}/${month}/${year} · ${hour}:${minute}`;
}

const isInvalid = (time: Time) => Number.isNaN(new Date(time).getTime());

/**
 * The instant at which the zone's clocks show the value of a date-and-time input; null for any other text. Fields out
 * of range roll over: 30 February is a day in March.
 */
export function localInputToISO(text: string, zone: string): string | null {
  const match = /^(\d{4})-(\d{2})-(\d{2})T(\d{2}):(\d{2})$/.exec(text);
  if (!match) return null;
  const [year = 0, month = 0, day = 0, hour, minute] = match.slice(1).map(Number);
  return instantInTz(Date.UTC(year, month - 1, day, hour, minute), zone).toISOString();
}

/** "14:05" by the clinic's clocks; empty for an invalid time. */
export const wallTime = (time: Time, zone: string): string => toDateTimeInputInTz(time, zone).slice(11);

/** From the midnight on which the first day begins to the one on which `end` begins. */
export function spanOfDays(first: DayKey, end: DayKey, zone: string): { from: Iso; to: Iso } {
  const midnight = (day: DayKey) => localInputToISO(`${day}T00:00`, zone) ?? "";
  return { from: midnight(first), to: midnight(end) };
}

/** The zone's wall clock, written as if it were UTC: the UTC fields of the answer are what the clocks show. */
export function clockInTz(time: Time, zone: string): Date {
  const { year, month, day, hour, minute, second } = fieldsInTz(time, zone);
  const milliseconds = new Date(time).getUTCMilliseconds();
  return new Date(Date.UTC(+year, +month - 1, +day, +hour, +minute, +second, milliseconds));
}

const DAY_MS = 24 * 60 * 60 * 1000;

/**
 * The reverse of `clockInTz`: the instant at which the clocks show this time. When they show it twice, it is the first
 * time. When they skip it, it is later by as much as they were put forward.
 */
export function instantInTz(clock: number, zone: string): Date {
  const aheadAt = (instant: number) => clockInTz(instant, zone).getTime() - instant;
  // A change of the clocks lies between these two days, if there is one.
  const before = clock - aheadAt(clock - DAY_MS);
  const after = clock - aheadAt(clock + DAY_MS);
  const shows = (instant: number) => clockInTz(instant, zone).getTime() === clock;
  return new Date(!shows(before) && shows(after) ? after : before);
}
