// What the starts of a day say of a time.
import type { SlotHour, StaffSlotGrid } from "../../data/records/bookings.ts";

type Starts = Pick<StaffSlotGrid, "hours"> | null;

const startsOf = (grid: Starts) => grid?.hours.flatMap(({ quarters }) => quarters) ?? [];

export const isFree = (grid: Starts, time: string): boolean =>
  startsOf(grid).some(({ t, taken }) => t === time && !taken);

/** A time that isn't offered at all is neither free nor taken. */
export const isTaken = (grid: Starts, time: string): boolean =>
  startsOf(grid).some(({ t, taken }) => t === time && taken);

export const hasRequested = (grid: Starts): boolean =>
  startsOf(grid).some(({ requested }) => Boolean(requested));

/** An answer with after-hours starts may list others beside them. */
export function afterHours(grid: Starts): SlotHour[] {
  const hours = grid?.hours.map((hour) => ({
    ...hour,
    quarters: hour.quarters.filter(({ outside }) => outside),
  }));
  return hours?.filter(({ quarters }) => quarters.length > 0) ?? [];
}
