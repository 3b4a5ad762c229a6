// At which time a follow-up would begin, given what has been chosen so far.
import type { StaffSlotGrid } from "../../../data/records/bookings.ts";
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
