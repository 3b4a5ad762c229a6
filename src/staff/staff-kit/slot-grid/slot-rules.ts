// Which times of a schedule are free, and how the keyboard moves among them.
import type { SlotHour, SlotStart, StaffSlotGrid } from "../../../data/records/bookings.ts";
import { clockTime } from "../../../data/tables/booking-hours.ts";
import { clockInTz } from "../../../data/tables/clinic-days.ts";

type Starts = Pick<StaffSlotGrid, "hours"> | null;

/** The free times, in one list for each hour that has some. */
export const freeByHour = (hours: SlotHour[]): string[][] =>
  hours
    .map(({ quarters }) => quarters.filter(({ taken }) => !taken).map(({ t }) => t))
    .filter((times) => times.length > 0);

/**
 * Where a key leads from a free time: left and right through the day, up and down to the nearest quarter of another
 * hour. Undefined for every other key.
 */
export function timeAfterKey(free: string[][], from: string, key: string): string | undefined {
  const day = free.flat();
  const place = day.indexOf(from);
  const hour = free.findIndex((times) => times.includes(from));
  const distance = (time: string) => Math.abs(Number(time.slice(3)) - Number(from.slice(3)));
  const nearestIn = (times = [from]) => times.toSorted((one, other) => distance(one) - distance(other))[0];
  const steps: Record<string, () => string | undefined> = {
    ArrowRight: () => day[place + 1] ?? from,
    ArrowLeft: () => day[place - 1] ?? from,
    ArrowDown: () => nearestIn(free[hour + 1]),
    ArrowUp: () => nearestIn(free[hour - 1]),
    Home: () => day[0],
    End: () => day.at(-1),
  };
  return steps[key]?.();
}

const startsOf = (grid: Starts) => grid?.hours.flatMap(({ quarters }) => quarters) ?? [];

export const isFree = (grid: Starts, time: string): boolean =>
  startsOf(grid).some(({ t, taken }) => t === time && !taken);

/** A time that is not in the schedule is neither free nor taken. */
export const isTaken = (grid: Starts, time: string): boolean =>
  startsOf(grid).some(({ t, taken }) => t === time && taken);

export const hasRequested = (grid: Starts): boolean =>
  startsOf(grid).some(({ requested }) => Boolean(requested));

/** Nobody plans a visit for the night, and its hours would stand above the evening ones. */
const FIRST_HOUR = 6;

/** Of the hours to choose from. At night, today's begin with the next quarter of an hour, for whoever comes now. */
export function firstHour(isToday: boolean, zone: string): number {
  if (!isToday) return FIRST_HOUR;
  const clock = clockInTz(Date.now(), zone);
  return Math.min(FIRST_HOUR, clock.getUTCHours() + (clock.getUTCMinutes() < 45 ? 0 : 1));
}

/** Only the after-hours times: the server may send others with them. Of today it sends those that are still to come. */
export function afterHours(grid: Starts, isToday: boolean): SlotHour[] {
  const first = isToday ? 0 : FIRST_HOUR;
  const hours = grid?.hours.map((hour) => ({
    ...hour,
    quarters: hour.quarters.filter(({ t, outside }) => outside && Number.parseInt(t, 10) >= first),
  }));
  return hours?.filter(({ quarters }) => quarters.length > 0) ?? [];
}

/** A time picked by hand. The hour has to be chosen. */
export type HandTime = { hour: number | null; minute: number };

/** "09:30"; empty until an hour is chosen. */
export function timeByHand(byHand: HandTime | null): string {
  if (!byHand || byHand.hour === null) return "";
  return clockTime(byHand.hour * 60 + byHand.minute);
}

/** Whether nothing can begin in this hour. False for an hour that the schedules leave out. */
export function isHourFull(grids: Starts[], hour: number): boolean {
  const quarters = grids.flatMap((grid) => quartersOf(grid, hour));
  return quarters.length > 0 && quarters.every(({ taken }) => taken);
}

const quartersOf = (grid: Starts, hour: number): SlotStart[] =>
  grid?.hours.find(({ time }) => Number.parseInt(time, 10) === hour)?.quarters ?? [];
