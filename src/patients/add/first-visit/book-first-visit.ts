// Books the first visit of a patient whose file has just been created.
import { readStaffSlots, type SlotWish } from "../../../data/api/staff-slots.ts";
import type { ClinicData } from "../../../data/clinic-data/clinic-data.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import { getSyncSnapshot } from "../../../data/offline/sync-status.ts";
import type { Reservation } from "../../../data/records/bookings.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { isRetryable, statusOf } from "../../../data/requests/request-errors.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { fmtSlotDuration, slotISOFromQuarter } from "../../../data/tables/booking-slots.ts";
import { isTaken } from "../../../staff-kit/slot-grid/slot-rules.ts";

const ANSWER_MS = 15_000;
const CHECK_MS = 5_000;

/** What the booking says of the patient. */
export type FirstVisitPatient = Pick<Patient, "id" | "fullName" | "mobilePhone" | "sex"> & {
  chiefComplaint: string;
};

/** Without a clinician the visit goes to the shared pool. */
type VisitTime = SlotWish & {
  /** "10:15" */
  time: string;
  zone: string;
};

export class NoTimePickedError extends Error {
  override readonly name = "NoTimePickedError";

  constructor(time: string) {
    super(`refusing to compose a slot from a non-time: ${JSON.stringify(time)}`);
  }
}

/** Nobody knows whether the visit is booked: no attempt was answered. */
export class UnclearBookingError extends Error {
  override readonly name = "UnclearBookingError";
}

export async function bookFirstVisit(
  db: ClinicData,
  patient: FirstVisitPatient,
  { time, zone, ...wish }: VisitTime,
  isAr: boolean,
): Promise<Reservation> {
  if (isPendingId(patient.id) || getSyncSnapshot().connectivity === "offline")
    throw new Error("a booking needs a connection and a patient whom the server knows");
  if (!/^([01]?\d|2[0-3]):[0-5]\d$/.test(time)) throw new NoTimePickedError(time);
  if (await isTakenMeanwhile(wish, time)) throw new Error("somebody else has got the time");

  const { dayOffset, minutes, clinicianId } = wish;
  const { id, fullName, mobilePhone, sex, chiefComplaint } = patient;
  const booking = {
    ...{ patientId: id, name: fullName, nameAr: fullName, mobilePhone, sex, chiefComplaint },
    duration: fmtSlotDuration(minutes, isAr),
    slotStart: slotISOFromQuarter(dayOffset, time, zone),
    slotMinutes: minutes,
    assignedClinicianId: clinicianId || null,
    shared: !clinicianId,
    visitIntent: "new_patient" as const,
    // The same for every attempt, so that the server books the visit only once.
    clientRef: `first-visit:${id}`,
  };
  // The visit may be booked although the answer was lost. Sent again, the server answers with the same booking.
  for (const _attempt of [1, 2]) {
    try {
      return await withinTime(db.addReservation(booking), ANSWER_MS);
    } catch (error) {
      if (!isRetryable(statusOf(error))) throw error;
    }
  }
  const booked = await findBooking(db, booking);
  if (!booked) throw new UnclearBookingError();
  return booked;
}

/** The new patient's booking in the clinic's book. One that isn't there yet may still arrive. */
async function findBooking(
  db: ClinicData,
  { patientId, slotStart }: Pick<Reservation, "patientId" | "slotStart">,
): Promise<Reservation | undefined> {
  const to = new Date(Date.parse(slotStart) + 1).toISOString();
  const there = await withinTime(db.listReservations({ from: slotStart, to }), CHECK_MS).catch(() => []);
  return there.find((booking) => booking.patientId === patientId);
}

/** Asked first, because the server lets staff book two visits at the same time. */
async function isTakenMeanwhile(wish: SlotWish, time: string): Promise<boolean> {
  const grid = await withinTime(readStaffSlots(wish), CHECK_MS).catch(() => null);
  return isTaken(grid, time);
}
