// What the activity log tells of bookings, and a few changes that the owner can undo. Files, invoices and payments add
// their own entries.
import type { Reservation } from "../../src/data/records/bookings.ts";
import { journalBooking, timeOf } from "../areas/bookings/booking-news.ts";
import { type Activity, type Actor, type Changes, journal } from "../areas/staff/activity.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";
import { clinics, seats } from "./people.ts";
import { demoPortalUsers } from "./portal.ts";
import { siteServices } from "./site.ts";

/**
 * Derives log entries from the finished bookings: the columns of each one tell what happened to it
 * and when. Three fixed changes follow. Entries are written under `writer.at`, which supplies
 * their time, so the rows don't lie in the log in the order of time. The bookings must be in the
 * store before this runs.
 */
export function seedActivity(writer: ClinicWriter): void {
  const { platform, clinicId, desk, on } = writer;
  const bookings = platform.store.all<Reservation & { createdAt: string }>(
    "select * from reservations where clinicId = ? order by createdAt, rowid",
    clinicId,
  );
  for (const booking of bookings) {
    const { slotStart, prevSlotStart, createdAt, confirmedAt, rescheduledAt, canceledAt } = booking;
    const tell = (at: string, who: Actor, action: Activity["action"], changes?: Changes) =>
      writer.at(at, () => journalBooking(platform, clinicId, who, action, booking, changes));
    // Bookings made at the desk have a `confirmedAt` as well, set by `addBooking` when they are
    // made. Without this check they would get an entry for a confirmation that nobody gave.
    if (booking.channel === "website") {
      // Everybody else has booked on the public site.
      const account = Object.values(demoPortalUsers).find(({ patient }) => patient.id === booking.patientId);
      tell(createdAt, account ? { patientId: account.patient.id } : null, "booking.request");
      if (confirmedAt) tell(confirmedAt, desk, "reservation.confirm");
    }
    if (rescheduledAt && prevSlotStart) {
      const [before, after] = [prevSlotStart, slotStart].map((start) => timeOf(platform, clinicId, start));
      tell(rescheduledAt, desk, "booking.reschedule", { time: { before, after } });
    }
    if (canceledAt) tell(canceledAt, desk, "reservation.cancel");
    // No column holds the time when this was noted, so it is put 45 minutes after the start: 10:45
    // for a booking at 10:00.
    if (booking.status === "no_show") tell(minutesAfter(slotStart, 45), desk, "reservation.no_show");
  }

  const add = (at: string, who: Actor, entry: Activity) =>
    writer.at(at, () => journal(platform, clinicId, who, entry));
  // In the changes below, the new value is taken from the seed's own data, so the last state in
  // the log equals what the records hold.
  const { nakhla } = clinics;
  const { owner, dentist } = seats;
  add(on(-33, "11:20"), by(owner), {
    action: "workspace.rename",
    entityType: "clinic_workspace_setup",
    entityId: nakhla.id,
    changes: { clinic_name_ar: { before: "عيادة النخلة", after: nakhla.nameAr } },
  });
  add(on(-12, "21:40"), by(dentist), {
    action: "staff.specialty_change",
    entityType: "staff_profile",
    entityId: dentist.id,
    changes: {
      specialty: { before: "General dentistry", after: dentist.specialty },
      specialty_ar: { before: "طب أسنان عام", after: dentist.specialtyAr },
    },
  });
  const { id, descAr } = siteServices.wisdomTooth;
  add(on(-1, "13:15"), desk, {
    action: "service.content_change",
    entityType: "clinic_service",
    entityId: id,
    changes: { description_ar: { before: "بعد الأشعة.", after: descAr } },
  });
}

/**
 * Gives a seat the form of an actor, which `desk` already has.
 */
const by = ({ id }: { id: string }) => ({ seatId: id, operatorEmail: null });
