import type { Reservation } from "../../../records/bookings.ts";
import type { Id } from "../../../records/session.ts";
import { changeRecord, findRecord } from "./copies.ts";
import type { WriteContext } from "./entry.ts";
import { text } from "./values.ts";

type BookingArgs = [id: Id];

/** Only the server knows what becomes of a request, so the copies stay as they are. */
const decide = (name: string) => ({
  label: ([id]: BookingArgs) => `${name} booking request · ${text(id).slice(0, 8)}`,

  async prepare() {
    return { result: { reservation: null, queued: true } };
  },
});

export const approveRequest = decide("Approve");
export const declineRequest = decide("Decline");

export const markArrived = {
  refAt: 1,

  label: ([id]: BookingArgs) => `Arrival · ${text(id).slice(0, 8)}`,

  async prepare([id]: BookingArgs, { scope }: WriteContext) {
    const kept = await findRecord<Reservation>(scope, "listReservations", id);
    return {
      result: {
        reservation: kept ? arrive(kept) : { id, status: "arrived" },
        patient: null,
        visit: null,
        queued: true,
      },
      change: () => changeRecord(scope, "listReservations", id, arrive),
    };
  },
};

const arrive = (booking: Reservation): Reservation =>
  booking.status === "completed" ? booking : { ...booking, status: "arrived" };
