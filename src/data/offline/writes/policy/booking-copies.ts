// A booking lies in the copies of several reads: those of all spans that its time is in, of its patient, and of its state.
import type { Reservation } from "../../../records/bookings.ts";
import type { Iso } from "../../../records/session.ts";
import type { AnswerChange } from "./entry.ts";
import { listOf } from "./values.ts";

/** `saved`: what the clinic answered of the booking. It moves from copy to copy with it. */
export const savedBooking = (saved: Partial<Reservation>): AnswerChange => ({
  group: "listReservations",
  meant: () => true,
  change(answer, key) {
    const bookings = listOf<Reservation>(answer);
    const known = bookings.find(({ id }) => id === saved.id);
    const booking = { ...(known && stillTrue(known, saved)), ...saved } as Reservation;
    const isHere = Boolean(booking.slotStart) && belongs(key, booking);
    if (!known && !isHere) return answer;
    if (!isHere) return bookings.filter((each) => each !== known);
    const now = known ? bookings.map((each) => (each === known ? booking : each)) : [...bookings, booking];
    return known?.slotStart === booking.slotStart ? now : now.sort(byStart);
  },
});

/** The clinic tells who else has the time only in some answers. After a move, what was known about that is wrong. */
function stillTrue(known: Reservation, saved: Partial<Reservation>): Partial<Reservation> {
  const { clashes, ...others } = known;
  const { slotStart = known.slotStart, assignedClinicianId = known.assignedClinicianId } = saved;
  const isMoved = slotStart !== known.slotStart || assignedClinicianId !== known.assignedClinicianId;
  return isMoved || !clashes ? others : known;
}

/** Whether the read with this key has the booking in its answer. */
function belongs(key: string, { slotStart, patientId, status }: Reservation): boolean {
  const [, from = "", to = "", ...only] = key.split("|");
  const start = timeOf(slotStart);
  // A comparison with no time is false.
  const isOutside = start < timeOf(from) || start >= timeOf(to);
  return !isOutside && only.every((each) => each === patientId || each === status);
}

const timeOf = (time: Iso) => Date.parse(time);

const byStart = (one: Reservation, other: Reservation) => timeOf(one.slotStart) - timeOf(other.slotStart);
