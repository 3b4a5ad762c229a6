// When the answer to a booking is lost, it may be in the book already. So the form keeps what it sent, lets nobody change
// it, and only sends it again as it was: its `clientRef` makes one booking, however often it arrives.
import type { NewReservation } from "../../../data/api/clinic/bookings.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import { newClientRef } from "../../../data/requests/client-ref.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { keyOfRead, reloadAnswersTo } from "../../workspace/reads/use-read.ts";

/** What the form says while it keeps an attempt. */
export const UNCLEAR_BOOKING = {
  en: "The clinic hasn’t confirmed this booking. Try again: it is booked only once. You can change it afterwards.",
  ar: "لم يتأكّد الحفظ. أعد المحاولة ولن يُحجز مرتين، ويمكنك تعديل الحجز بعدها.",
};

/** `keep` gets the attempt until it is clear what became of it, and then null. */
export async function sendAttempt<Attempt extends { booking: NewReservation & { clientRef: string } }>(
  attempt: Attempt,
  send: (attempt: Attempt) => Promise<Reservation>,
  keep: (attempt: Attempt | null) => void,
): Promise<Reservation> {
  keep(attempt);
  const booked = await send(attempt).catch((error) => {
    if (!isUnanswered(error)) {
      keep(null);
      // The dentist may have left the clinic since the form was opened. Then it offers the others.
      reloadAnswersTo(keyOfRead("getStaff"));
    }
    throw error;
  });
  if (booked.status === "canceled") {
    // An earlier press had made it, and a colleague has canceled it since.
    const booking = { ...attempt.booking, clientRef: newClientRef() };
    return sendAttempt({ ...attempt, booking }, send, keep);
  }
  keep(null);
  return booked;
}

/** Who is signed out learns nothing about the booking either. */
export function isUnanswered(error: unknown): boolean {
  const status = statusOf(error);
  return isRetryable(status) || status === 401;
}
