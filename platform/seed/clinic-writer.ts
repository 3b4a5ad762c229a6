// How the demonstration is written: into one clinic, as if it had long been at work when the store is made.
import { localInputToISO } from "../../src/data/tables/clinic-days.ts";
import { clinicToday, clinicZone } from "../core/clinic-time.ts";
import type { Platform } from "../core/platform.ts";
import type { Stored } from "../core/store.ts";
import { idsOf } from "./ids.ts";

const MINUTE = 60_000;
const QUARTER = 15 * MINUTE;
const DAY = 24 * 60 * MINUTE;

/** How far from now the first booking of today begins and the last one ends. */
const FIRST = 150 * MINUTE;
const LAST = 210 * MINUTE;

export type ClinicWriter = ReturnType<typeof writerFor>;

/** `desk` does the desk's work. `group` is that of the ids of records that bring none of their own. */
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
  /** How far the clock is set back. */
  let back = 0;

  const today = Date.parse(clinicToday(platform, clinicId));
  const on = (days: number, time: string): string => {
    const day = new Date(today + days * DAY).toISOString().slice(0, 10);
    const instant = localInputToISO(`${day}T${time}`, zone);
    if (!instant) throw new Error(`${time} is no time`);
    return instant;
  };
  // Late in the evening and at night the busy hours are the nearest ones that lie within today.
  const busyHour = Math.min(
    Math.max(clock.now(), Date.parse(on(0, "00:00")) + FIRST),
    Date.parse(on(1, "00:00")) - LAST,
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

    /** The instant at which the clinic's clocks show this time, so many days from today. */
    on,

    /** A quarter of an hour of today, so many minutes from now. */
    today: (minutes: number): string =>
      new Date(Math.floor(busyHour / QUARTER) * QUARTER + minutes * MINUTE).toISOString(),

    /** Does something as if it were then. What lies ahead is done now: nothing has happened that is still to come. */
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
