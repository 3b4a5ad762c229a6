import type { ClientRef } from "../../../api/clinic/method.ts";
import type { ArrivalResult, Reservation } from "../../../records/bookings.ts";
import type { Id, Iso } from "../../../records/session.ts";
import { timeOfArrival } from "../../../tables/arrival-time.ts";
import { DEFAULT_CLINIC_TZ } from "../../../tables/clinic-days.ts";
import { savedBooking } from "./booking-copies.ts";
import { changedRecord } from "./copies.ts";
import type { AnswerChange, Shown, WriteContext } from "./entry.ts";
import { listOf, text } from "./values.ts";
import { openedVisit } from "./visit-copies.ts";

type BookingArgs = [id: Id];

/** `ofOtherDay`: only the lists of its own day have that booking. */
type ArrivalArgs = [id: Id, request?: ClientRef, arrivedAt?: Iso, ofOtherDay?: Reservation];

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

  changes: (args: ArrivalArgs, context: WriteContext) =>
    context.taken?.answer ? [...bookingsIn(context), ...visitIn(context)] : [arrivedHere(args, context)],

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

/** As the clinic will answer it. Only who came on another day moves: then people were asked, and `ofOtherDay` is there. */
const arrivedHere = (
  [id, , arrivedAt, ofOtherDay]: ArrivalArgs,
  { session }: WriteContext,
): AnswerChange => ({
  group: "listReservations",
  meant: () => true,
  change(answer, key) {
    const booking = listOf<Reservation>(answer).find((known) => known.id === id) ?? ofOtherDay;
    if (!booking || booking.status === "completed") return answer;
    const arrived = { ...booking, status: "arrived" } as const;
    const zone = () => session?.clinic.timezone || DEFAULT_CLINIC_TZ;
    const time = ofOtherDay && arrivedAt ? timeOfArrival(booking, arrivedAt, zone()) : booking;
    if (!time) return answer;
    const change =
      time.slotStart === booking.slotStart
        ? changedRecord("listReservations", id, () => arrived)
        : savedBooking({ ...arrived, ...time, clashes: undefined });
    return change.change(answer, key);
  },
});
