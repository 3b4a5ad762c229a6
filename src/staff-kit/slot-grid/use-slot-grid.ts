// Reads the starts that staff choose from when they book, and reads them again whenever something else is wished.
import { readStaffSlots, type SlotWish } from "../../data/api/staff-slots.ts";
import type { StaffSlotGrid } from "../../data/records/bookings.ts";
import { ApiNetworkError } from "../../data/requests/api-fetch.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { todayKeyInTz } from "../../data/tables/clinic-days.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";

const ANSWER_MS = 15_000;
/** Counts as no network, so that the starts are read again when there is one. */
const noAnswer = () => new ApiNetworkError("/api/staff/slots", false, null);

export type SlotRead = {
  /** The last answer, also while the next one is awaited. Null before the first and after a failed read. */
  grid: StaffSlotGrid | null;
  isLoading: boolean;
  /** The read of what is wished now has failed. */
  hasFailed: boolean;
  readAgain(): void;
};

/** While nothing is wished nothing is read, and the last answer stays. */
export function useSlotGrid(wish: SlotWish | null): SlotRead {
  // The wish counts its days from the clinic's today, so after midnight it is another one.
  const today = todayKeyInTz(useClinicZone());
  const { last, failure, isLoading, retry } = useRead(wish && JSON.stringify({ ...wish, today }), () =>
    withinTime(readStaffSlots(wish as SlotWish), ANSWER_MS, noAnswer),
  );
  const hasFailed = failure !== undefined;
  return { grid: (!hasFailed && last) || null, isLoading, hasFailed, readAgain: retry };
}
