// Reads the times that staff choose from when they book.
import { readStaffSlots, type SlotWish } from "../../../data/api/staff-slots.ts";
import type { StaffSlotGrid } from "../../../data/records/bookings.ts";
import type { DayKey, Id } from "../../../data/records/session.ts";
import { ApiNetworkError } from "../../../data/requests/api-fetch.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { DEFAULT_VISIT_MINUTES } from "../../../data/tables/booking-slots.ts";
import { daysFromToday } from "../../../data/tables/dates.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useToday } from "../../workspace/use-chosen-day.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { instantOf } from "../date-picker/days-as-instants.ts";
import { afterHours } from "./slot-rules.ts";

const ANSWER_MS = 15_000;
/** A network error, so that the times are read again as soon as the network is back. */
const noAnswer = () => new ApiNetworkError("/api/staff/slots", false, null);

export type SlotRead = {
  /** While it is loading, still the last answer. Null before the first one. After a failure what was read of the same wish. */
  grid: StaffSlotGrid | null;
  isLoading: boolean;
  hasFailed: boolean;
  readAgain(): void;
};

/**
 * Whether a day without times is a working day whose hours are over. The same weekday of next week tells them apart.
 */
export function useIsTodayOver(wish: SlotWish | null, { grid, isLoading }: SlotRead): boolean {
  const isClosed = wish?.dayOffset === 0 && !isLoading && grid?.source === "closed";
  const nextWeek = useSlotGrid(isClosed ? { ...wish, dayOffset: 7 } : null);
  return isClosed && !nextWeek.isLoading && nextWeek.grid !== null && nextWeek.grid.source !== "closed";
}

/** Whether the booking hours are closed on this day's weekday. False for a day that has passed, and until that is known. */
export function useIsWeekdayClosed(day: DayKey, clinicianId: Id | null): boolean {
  const zone = useClinicZone();
  const ahead = daysFromToday(instantOf(day, zone), zone) ?? -1;
  // The schedule reaches only two weeks ahead, and today's hours may be over. So next week stands for every week.
  const wish = { dayOffset: 7 + (ahead % 7), minutes: DEFAULT_VISIT_MINUTES, clinicianId };
  const nextWeek = useSlotGrid(ahead < 0 ? null : wish);
  return ahead >= 0 && !nextWeek.isLoading && nextWeek.grid?.source === "closed";
}

/** Without a wish nothing is read, and the last answer stays. */
export function useSlotGrid(wish: SlotWish | null): SlotRead {
  // `dayOffset` counts from today, so at midnight the same wish means another day, and the form has to be drawn again.
  const today = useToday();
  const { value, last, failure, isLoading, retry } = useRead(wish && JSON.stringify({ ...wish, today }), () =>
    withinTime(readStaffSlots(wish as SlotWish), ANSWER_MS, noAnswer),
  );
  const hasFailed = failure !== undefined;
  const read = (hasFailed ? value : last) ?? null;
  const grid = read && wish?.outside ? { ...read, hours: afterHours(read, wish.dayOffset === 0) } : read;
  return { grid, isLoading, hasFailed, readAgain: retry };
}
