// Books a time that staff have picked: once, also when answers get lost, and not when somebody else has got it meanwhile.
import type { NewReservation } from "../../../data/api/clinic/bookings.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { sampleReadSignals } from "../../../data/offline/reads/read-signals.ts";
import { getSyncSnapshot } from "../../../data/offline/sync-status.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Id, Iso } from "../../../data/records/session.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { fmtSlotDuration } from "../../../data/tables/booking-slots.ts";
import { findConflicts } from "./find-conflicts.ts";

const ANSWER_MS = 15_000;
const CHECK_MS = 5_000;

type ChosenSlot = { start: Iso; minutes: number; clinicianId?: Id | null; isShared?: boolean };

/** When and with whom, as a booking says it. Without a dentist it is for all of them. */
export const slotFields = ({ start, minutes, clinicianId, isShared }: ChosenSlot, isAr: boolean) => ({
  duration: fmtSlotDuration(minutes, isAr),
  slotStart: start,
  slotMinutes: minutes,
  assignedClinicianId: clinicianId || null,
  shared: isShared || !clinicianId,
});

/** The `clientRef` is the same for every attempt, so that the server books the visit only once. */
export type SlotBooking = NewReservation & { patientId: Id; clientRef: string };

export class SlotTakenError extends Error {
  override readonly name = "SlotTakenError";

  constructor() {
    // With the status of a refusal: it is certain that nothing was booked.
    super("somebody else has got the time → 409");
  }
}

/** Nobody knows whether the visit is booked: no attempt was answered. */
export class UnclearBookingError extends Error {
  override readonly name = "UnclearBookingError";
}

/** For a booking that was never sent before. Refuses a taken time by itself, because the server lets staff book over others. */
export async function bookSlot(db: ClinicData, booking: SlotBooking): Promise<Reservation> {
  const needs = "a booking needs a connection and a patient whom the server knows";
  if (isPendingId(booking.patientId)) throw new Error(`${needs} → 409`);
  if (getSyncSnapshot().connectivity === "offline") throw new Error(needs);
  const { assignedClinicianId: clinicianId, slotStart: start, slotMinutes: minutes } = booking;
  const others = await findConflicts(db, { start, minutes, clinicianId });
  if (others.length > 0) throw new SlotTakenError();

  try {
    return await sendBooking(db, booking);
  } catch (error) {
    if (!isRetryable(statusOf(error))) throw error;
  }
  const booked = await noteWork(findBooking(db, booking));
  if (!booked) throw new UnclearBookingError();
  return booked;
}

export const sendBooking = (
  db: ClinicData,
  booking: NewReservation & { clientRef: string },
): Promise<Reservation> => withinTime(db.addReservation(booking), ANSWER_MS);

/**
 * The patient's booking in the clinic's book; undefined when it isn't there. One that was just sent may still arrive. Fails
 * when only this device's copy can be asked, which may be older than the booking.
 */
async function findBooking(
  db: ClinicData,
  { patientId, slotStart }: SlotBooking,
): Promise<Reservation | undefined> {
  const to = new Date(Date.parse(slotStart) + 1).toISOString();
  const [answer, signals] = sampleReadSignals(() => db.listReservations({ from: slotStart, to }));
  const there = await withinTime(answer, CHECK_MS).catch(() => null);
  const found = there?.find((booking) => booking.patientId === patientId && booking.status !== "canceled");
  if (!found && (!there || signals.servedFromCache)) throw new UnclearBookingError();
  return found;
}
