// Writes demonstration records into one clinic, as if it had long been at work.
import { localInputToISO } from "../../src/data/tables/clinic-days.ts";
import { clinicToday, clinicZone } from "../core/clinic-time.ts";
import type { Platform } from "../core/platform.ts";
import type { Stored } from "../core/store.ts";
import { idsOf } from "./ids.ts";

const MINUTE = 60_000;
const QUARTER = 15 * MINUTE;
const DAY = 24 * 60 * MINUTE;

/** Today's bookings begin two hours and a half before "now" and end three hours and a half after it: from 10:00 to 21:00. */
const EARLIEST_NOW = "12:30";
const LATEST_NOW = "17:30";

export type ClinicWriter = ReturnType<typeof writerFor>;

/** `desk` is the receptionist who makes the records. `group` is used for ids of records that bring none. */
export function writerFor(
  platform: Platform,
  desk: { id: string; clinicId: string; fullNameAr: string },
  group: string,
) {
  const { store, clock } = platform;
  const { clinicId } = desk;
  const zone = clinicZone(platform, clinicId);
  const idOf = idsOf(group);
  let added = 0;
  /** By how many milliseconds `at` has set the clock back. */
  let back = 0;

  const today = Date.parse(clinicToday(platform, clinicId));
  const on = (days: number, time: string): string => {
    const day = new Date(today + days * DAY).toISOString().slice(0, 10);
    const instant = localInputToISO(`${day}T${time}`, zone);
    if (!instant) throw new Error(`${time} is no time`);
    return instant;
  };
  // Whoever tries the app at night finds the day of a clinic all the same.
  const busyHour = Math.min(
    Math.max(clock.now(), Date.parse(on(0, EARLIEST_NOW))),
    Date.parse(on(0, LATEST_NOW)),
  );

  return {
    platform,
    clinicId,
    desk: { seatId: desk.id, name: desk.fullNameAr, operatorEmail: null },

    /** Answers the id of the new record. */
    add(table: string, row: Record<string, Stored>): string {
      const id = typeof row.id === "string" ? row.id : idOf(++added);
      store.insert(table, { ...row, id, clinicId });
      return id;
    },

    /** The instant of this time on the clinic's clocks, so many days from today. */
    on,

    /** An instant so many minutes from now, counted from the last full quarter of an hour. */
    today: (minutes: number): string =>
      new Date(Math.floor(busyHour / QUARTER) * QUARTER + minutes * MINUTE).toISOString(),

    /** Does the work as if it were then. The clock only goes back: work for the future is done now. */
    at<Result>(instant: string, work: () => Result): Result {
      const further = Math.max(0, clock.now() + back - Date.parse(instant)) - back;
      clock.advance(-further);
      back += further;
      try {
        return work();
      } finally {
        clock.advance(further);
        back -= further;
      }
    },
  };
}

export const minutesAfter = (instant: string, minutes: number): string =>
  new Date(Date.parse(instant) + minutes * MINUTE).toISOString();
