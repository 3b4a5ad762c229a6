import type { ArrivalResult, Reservation } from "../../../records/bookings.ts";
import type { Id } from "../../../records/session.ts";
import { savedBooking } from "./booking-copies.ts";
import { changedRecord } from "./copies.ts";
import type { Shown, WriteContext } from "./entry.ts";
import { text } from "./values.ts";
import { openedVisit } from "./visit-copies.ts";

type BookingArgs = [id: Id];

/** The answer is the booking, or has it beside other records. */
function bookingsIn({ taken }: WriteContext) {
  const answer = taken?.answer as Reservation | { reservation: Reservation } | null | undefined;
  if (!answer) return [];
  return [savedBooking("reservation" in answer ? answer.reservation : answer)];
}

/** Only the clinic knows what becomes of a request, so it is shown as it was until then. */
const decide = (name: string) => ({
  label: ([id]: BookingArgs) => `${name} booking request · ${text(id).slice(0, 8)}`,
  changes: (_args: BookingArgs, context: WriteContext) => bookingsIn(context),
  answer: () => ({ reservation: null, queued: true }),
});

export const approveRequest = { ...decide("Approve"), includedIn: "arrival:markArrived" };
export const declineRequest = decide("Decline");

/** Today's treatment belongs on this visit's bill, also if the network is lost before the patient's file is read again. */
function visitIn({ taken }: WriteContext) {
  const { visit, invoice } = (taken?.answer ?? {}) as Partial<ArrivalResult>;
  return visit ? openedVisit(visit, invoice) : [];
}

export const markArrived = {
  refAt: 1,
  timeAt: 2,

  label: ([id]: BookingArgs) => `Arrival · ${text(id).slice(0, 8)}`,

  changes: ([id]: BookingArgs, context: WriteContext) =>
    context.taken?.answer
      ? [...bookingsIn(context), ...visitIn(context)]
      : [changedRecord("listReservations", id, arrive)],

  async answer([id]: BookingArgs, _context: WriteContext, shown: Shown) {
    const reservation = await shown.record<Reservation>("listReservations", id);
    return {
      reservation: reservation ?? { id, status: "arrived" },
      patient: null,
      visit: null,
      queued: true,
    };
  },
};

const arrive = (booking: Reservation): Reservation =>
  booking.status === "completed" ? booking : { ...booking, status: "arrived" };
