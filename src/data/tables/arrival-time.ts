// When a booking is, once its patient has arrived. The platform stores it by this rule, and a device shows it so while the
// arrival waits there.
import type { Reservation } from "../records/bookings.ts";
import type { DayKey, Iso } from "../records/session.ts";
import { dayKeyInTz } from "./clinic-days.ts";

/**
 * Whoever comes on another day than booked is on the lists of the day on which they came. Null if the arrival counts no more: it
 * waited on a device, and meanwhile the patient was given a later day.
 */
export function timeOfArrival(
  { slotStart, dayKey, rescheduledAt }: Pick<Reservation, "slotStart" | "dayKey" | "rescheduledAt">,
  arrivedAt: Iso,
  zone: string,
): { slotStart: Iso; dayKey: DayKey } | null {
  const day = dayKeyInTz(arrivedAt, zone);
  const bookedDay = dayKey || dayKeyInTz(slotStart, zone);
  if (day === bookedDay) return { slotStart, dayKey: day };
  const isMovedSince = bookedDay > day && (rescheduledAt ?? "") > arrivedAt;
  return isMovedSince ? null : { slotStart: arrivedAt, dayKey: day };
}
