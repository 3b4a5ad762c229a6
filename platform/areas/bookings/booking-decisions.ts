// Bookings that patients make themselves: whether they need the clinic's approval, and the clinic's answers.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { BOOKING_MODES, normalizeWebsiteBookingMode } from "../../../src/data/tables/reservation-status.ts";
import { readClinicValue, writeClinicValue } from "../../core/clinic-values.ts";
import { flag, oneOf, optional, readChange, readFields } from "../../core/fields.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { editor, type Staff, staffRoutes } from "../staff/staff-access.ts";
import { journalBooking, tellOfBooking } from "./booking-news.ts";
import { bookingRecords, changeByStaff, waitsForAnswer } from "./booking-records.ts";
import { cancelBooking, reasonText } from "./bookings.ts";
import { isSomebodyAtWork, isTaken } from "./free-times.ts";

export const bookingDecisions: Area = {
  name: "booking-decisions",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.get("/api/staff/booking-mode", readMode);
    staff.patch("/api/staff/booking-mode", writeMode, { may: editor });
    staff.post("/api/staff/reservations/:id/approve", approve);
    staff.post("/api/staff/reservations/:id/decline", decline);
  },
};

/** Whether bookings from the web site and the portal are confirmed at once or wait as requests. */
export const bookingMode = (platform: Platform, clinicId: string) =>
  normalizeWebsiteBookingMode(readClinicValue(platform, clinicId, "bookingMode", null));

const readMode = ({ platform, who }: Call<Staff>) => ({ mode: bookingMode(platform, who.clinicId) });

function writeMode(call: Call<Staff>) {
  const { mode } = readChange(call, { mode: oneOf(...BOOKING_MODES) });
  if (mode) writeClinicValue(call.platform, call.who.clinicId, "bookingMode", mode);
  return readMode(call);
}

/**
 * The status for reasons that pages of an earlier version don't know. With 409 they would say that somebody else has the time,
 * and have the request declined.
 */
const NEWER = 422;

function approve(call: Call<Staff, "/api/staff/reservations/:id/approve">): Reservation {
  const { platform, who } = call;
  /** Staff know that nobody is at work then. */
  const { atAnyHour } = readFields(call.body, { atAnyHour: optional(flag, false) });
  const booking = bookingRecords.own(call, call.path.id);
  const { status, slotStart, slotMinutes: minutes, assignedClinicianId: clinicianId, serviceId } = booking;
  if (status === "canceled") {
    throw booking.canceledByPatient ? refused(NEWER, "taken_back") : refused(409, "already_declined");
  }
  // Approved before, whatever has become of it since.
  if (status !== "requested") return booking;
  if (slotStart <= platform.clock.iso()) throw refused(410, "past");
  const wish = { minutes, clinicianId, serviceId };
  const isClosed = !isSomebodyAtWork(platform, who.clinicId, slotStart, wish);
  // Staff may have moved the request, and on purpose to a time outside the booking hours.
  const isMoved = Boolean(booking.prevSlotStart);
  const isFull = isTaken(platform, who.clinicId, slotStart, { ...wish, atAnyHour: isClosed || isMoved });
  if (isFull) throw refused(409, "slot_taken");
  if (isClosed && !isMoved && !atAnyHour) throw refused(NEWER, "not_at_work");
  const approved = changeByStaff(call, booking, { status: "booked", confirmedAt: platform.clock.iso() });
  tellOfBooking(platform, who.clinicId, "booking_approved", approved);
  journalBooking(platform, who.clinicId, who, "reservation.confirm", approved);
  return approved;
}

/** Declines a request, or a booking that nobody has looked at yet. The reason may follow in a second request. */
function decline(call: Call<Staff, "/api/staff/reservations/:id/decline">): Reservation {
  const { reason } = readFields(call.body, { reason: reasonText });
  const booking = bookingRecords.own(call, call.path.id);
  if (booking.status === "canceled") return booking;
  if (!waitsForAnswer(booking)) throw refused(409, "already_approved");
  return cancelBooking(call, booking, reason);
}
