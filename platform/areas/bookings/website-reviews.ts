// Bookings that the web site has confirmed at once. Staff look at them afterwards, and can then move them or give them to
// another dentist. Unlike the same changes in the appointment book, these are refused when the time is taken.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import { instant, optional, readFields } from "../../core/fields.ts";
import type { Area } from "../../core/platform.ts";
import { Refusal, refused } from "../../core/refusal.ts";
import type { Call } from "../../core/route.ts";
import { type Staff, staffRoutes } from "../staff/staff-access.ts";
import { journalBooking } from "./booking-news.ts";
import { bookingRecords, waitsForAnswer } from "./booking-records.ts";
import { editContact, markReviewed, move, mustBe, readClinician, refer } from "./bookings.ts";
import { withItsClashes } from "./clashes.ts";
import { isTaken } from "./free-times.ts";

export const websiteReviews: Area = {
  name: "website-reviews",
  routes(app, platform) {
    const staff = staffRoutes(app, platform);
    staff.post("/api/staff/reservations/:id/accept", accept);
    staff.post("/api/staff/reservations/:id/reschedule", (call) => withItsClashes(call, reschedule(call)));
    staff.post("/api/staff/reservations/:id/reassign", (call) => withItsClashes(call, reassign(call)));
    staff.post("/api/staff/reservations/:id/contact", (call) =>
      editContact(call, bookingRecords.own(call, call.path.id)),
    );
  },
};

/** Confirms only the time that was seen: patients and colleagues may have changed it meanwhile. */
function accept(call: Call<Staff, "/api/staff/reservations/:id/accept">): Reservation {
  const { platform, who } = call;
  const booking = bookingRecords.own(call, call.path.id);
  mustBe(booking, "booked", "arrived", "completed", "no_show");
  const { slotStart } = readFields(call.body, { slotStart: optional(instant, booking.slotStart) });
  if (slotStart !== booking.slotStart) throw new Refusal(409, "changed_meanwhile", { present: booking });
  const accepted = markReviewed(call, booking);
  if (waitsForAnswer(booking)) {
    journalBooking(platform, who.clinicId, who, "reservation.confirm", accepted);
  }
  return accepted;
}

function reschedule(call: Call<Staff, "/api/staff/reservations/:id/reschedule">): Reservation {
  const booking = bookingRecords.own(call, call.path.id);
  const { slotStart } = readFields(call.body, { slotStart: instant });
  if (slotStart !== booking.slotStart) refuseTaken(call, { ...booking, slotStart });
  return move(call, booking);
}

function reassign(call: Call<Staff, "/api/staff/reservations/:id/reassign">): Reservation {
  const booking = bookingRecords.own(call, call.path.id);
  const { assignedClinicianId } = readClinician(call);
  if (assignedClinicianId) refuseTaken(call, { ...booking, assignedClinicianId });
  return refer(call, booking);
}

/** Staff may choose a time outside the booking hours. */
function refuseTaken({ platform, who }: Call<Staff>, wanted: Reservation): void {
  // Then its time is not what stands in the way.
  if (wanted.status === "canceled") return;
  const { id, slotStart, slotMinutes: minutes, assignedClinicianId: clinicianId, serviceId } = wanted;
  const wish = { minutes, clinicianId, serviceId, excluded: id, atAnyHour: true };
  if (isTaken(platform, who.clinicId, slotStart, wish)) {
    throw refused(409, "slot_taken");
  }
}
