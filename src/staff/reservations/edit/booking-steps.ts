// What staff can do with a booking in its present state.
import type { Reservation } from "../../../data/records/bookings.ts";
import { MOVABLE } from "../../../data/tables/reservation-status.ts";

/**
 * Turns a booking's status and start into the steps on offer at `now`. A canceled booking always
 * keeps `contact`.
 */
export type BookingStep = "reschedule" | "reassign" | "contact" | "file" | "noShow" | "cancel";

export function stepsFor({ status, slotStart }: Reservation, now: number): BookingStep[] {
  const isCanceled = status === "canceled";
  const possible: Record<BookingStep, boolean> = {
    reschedule: MOVABLE.includes(status),
    reassign: !isCanceled,
    contact: true,
    file: !isCanceled,
    noShow: status === "booked" && Date.parse(slotStart) < now,
    cancel: !isCanceled,
  };
  // The keys come in the order written above, which is therefore the order of the buttons in the
  // dialog too.
  return (Object.keys(possible) as BookingStep[]).filter((step) => possible[step]);
}
