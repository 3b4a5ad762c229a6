// What somebody has chosen for a booking so far, and at which time it would begin.
import type { StaffSlotGrid } from "../../../data/records/bookings.ts";
import type { Id } from "../../../data/records/session.ts";
import { DEFAULT_VISIT_MINUTES } from "../../../data/tables/booking-slots.ts";
import { freeByHour, type HandTime, isFree } from "./slot-rules.ts";

export type SlotChoice = {
  minutes: number;
  /** Empty for the shared pool; null until somebody has chosen. */
  clinicianId: Id | null;
  isShared: boolean;
  /** `from` names the schedule. `isOutside`: it was among the times after hours. */
  picked: { time: string; from: string; isOutside?: boolean };
  /** Null while the time is picked from the schedule. */
  byHand: HandTime | null;
  /** The times after hours are shown too. */
  isOutsideOpen?: boolean;
};

export const SLOT_AT_FIRST: SlotChoice = {
  minutes: DEFAULT_VISIT_MINUTES,
  clinicianId: null,
  isShared: false,
  picked: { time: "12:00", from: "" },
  byHand: null,
};

type Grid = Pick<StaffSlotGrid, "hours"> | null;

/**
 * The picked time while it is free. In another schedule than the one it was picked from, the first free time takes its
 * place. In the same one none does, because a colleague has got it, and nobody should book another time unseen.
 */
export function timeInSchedule(
  grid: Grid,
  outside: Grid,
  schedule: string,
  { time, from }: SlotChoice["picked"],
): string {
  if (isFree(grid, time) || isFree(outside, time)) return time;
  return from === schedule ? "" : (freeByHour(grid?.hours ?? [])[0]?.[0] ?? "");
}
