// A clinic's days and times are in its own time zone, not the server's.
import {
  DEFAULT_CLINIC_TZ,
  dayKeyInTz,
  localInputToISO,
  toDateTimeInputInTz,
} from "../../src/data/tables/clinic-days.ts";
import { addMonths } from "../../src/data/tables/day-keys.ts";
import { day, orNull, readFields } from "./fields.ts";
import type { Platform } from "./platform.ts";

export function clinicZone({ store }: Pick<Platform, "store">, clinicId: string): string {
  const clinic = store.get<{ timezone: string | null }>(
    "select timezone from clinics where id = ?",
    clinicId,
  );
  return clinic?.timezone || DEFAULT_CLINIC_TZ;
}

export const clinicToday = (platform: Platform, clinicId: string): string =>
  dayKeyInTz(platform.clock.iso(), clinicZone(platform, clinicId));

/** What the clinic's calendar and clocks show at an instant: "2025-03-09" and "14:05". */
export function dayAndTime(
  platform: Platform,
  clinicId: string,
  instant: string,
): { dateKey: string; time: string } {
  const [dateKey = "", time = ""] = toDateTimeInputInTz(instant, clinicZone(platform, clinicId)).split("T");
  return { dateKey, time };
}

/** The clinic's today plus `days`. */
export function clinicDayAhead(platform: Platform, clinicId: string, days: number): string {
  const date = new Date(`${clinicToday(platform, clinicId)}T00:00:00Z`);
  date.setUTCDate(date.getUTCDate() + days);
  return date.toISOString().slice(0, 10);
}

/**
 * Where the 12 months before an instant begin, which is now if it isn't given: with the first of a month, so that a list
 * that begins there keeps its beginning for weeks.
 */
export function yearBefore(platform: Platform, clinicId: string, instant = platform.clock.iso()): string {
  const zone = clinicZone(platform, clinicId);
  const first = `${addMonths(dayKeyInTz(instant, zone).slice(0, 7), -12)}-01`;
  return localInputToISO(`${first}T00:00`, zone) ?? "";
}

/** The query's days `from` and `to` as instants: start of the first, end of the last. Either may be missing. */
export function askedSpan(
  platform: Platform,
  clinicId: string,
  query: URLSearchParams,
): [first: string, end: string] {
  const asked = { from: query.get("from") || null, to: query.get("to") || null };
  const { from, to } = readFields(asked, { from: orNull(day), to: orNull(day) });
  const zone = clinicZone(platform, clinicId);
  return [
    (from && localInputToISO(`${from}T00:00`, zone)) || "",
    // 24:00 is the start of the next day. "9999" comes after every instant.
    (to && localInputToISO(`${to}T24:00`, zone)) || "9999",
  ];
}
