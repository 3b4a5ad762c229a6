// At which time a follow-up would begin, given what has been chosen so far.
import type { SlotStart, StaffSlotGrid } from "../../../data/records/bookings.ts";
import { freeByHour, isFree } from "../../../staff-kit/slot-grid/slot-rules.ts";
import type { SlotChoice } from "./use-new-visit.ts";

type Grid = StaffSlotGrid | null;

/**
 * The picked time while it is free. In another schedule than the one it was picked from, the first free time takes its
 * place. In the same one none does, because a colleague has got it, and nobody should book another time unseen.
 */
export function timeInSchedule(grid: Grid, schedule: string, { time, from }: SlotChoice["picked"]): string {
  if (isFree(grid, time)) return time;
  return from === schedule ? "" : (freeByHour(grid?.hours ?? [])[0]?.[0] ?? "");
}

/** "09:30"; empty until an hour is chosen. */
export function timeByHand(byHand: SlotChoice["byHand"]): string {
  if (!byHand || byHand.hour === null) return "";
  return [byHand.hour, byHand.minute].map((part) => `${part}`.padStart(2, "0")).join(":");
}

/** Whether nothing can begin in this hour. False for an hour that the schedules leave out. */
export function isHourFull(grids: Grid[], hour: number): boolean {
  const quarters = grids.flatMap((grid) => quartersOf(grid, hour));
  return quarters.length > 0 && quarters.every(({ taken }) => taken);
}

const quartersOf = (grid: Grid, hour: number): SlotStart[] =>
  grid?.hours.find(({ time }) => Number.parseInt(time, 10) === hour)?.quarters ?? [];
