// Reminds patients of their visits, on the phones where they are signed in to the portal.
import type { Reservation } from "../../../src/data/records/bookings.ts";
import type { Area, Platform } from "../../core/platform.ts";
import { pushToPatient } from "../alerts/push-sending.ts";
import { visitTimeOf } from "./booking-news.ts";
import { patientsOf } from "./whose-booking.ts";

export const visitReminders: Area = {
  name: "visit-reminders",
  everyMinute: remindOfVisits,
};

const DAY = 24 * 60 * 60_000;

/** SQL: 24 hours before the visit, written as the store writes times. */
const DUE = "strftime('%Y-%m-%dT%H:%M:%fZ', slotStart, '-24 hours')";

/**
 * A reminder is due once, 24 hours before the visit. A visit that was booked or moved later than that needs none. One that
 * was moved after its reminder is due again.
 */
function remindOfVisits(platform: Platform): void {
  const { store, clock } = platform;
  type Due = Pick<Reservation, "id" | "patientId" | "slotStart"> & { clinicId: string };
  const due = store.all<Due>(
    `select id, clinicId, patientId, slotStart from reservations
     where clinicId in (select id from clinics) and slotStart > ? and slotStart <= ?
       and status = 'booked' and coalesce(patientId, bookedInPortalOf) is not null and archivedAt is null
       and coalesce(remindedAt, '') < ${DUE}
       and max(createdAt, coalesce(confirmedAt, ''), coalesce(rescheduledAt, '')) <= ${DUE}`,
    clock.iso(),
    new Date(clock.now() + DAY).toISOString(),
  );
  for (const booking of due) {
    const { id, clinicId, slotStart } = booking;
    store.update("reservations", id, { remindedAt: clock.iso() });
    const [arabic, english] = [true, false].map((isAr) => visitTimeOf(platform, clinicId, slotStart, isAr));
    for (const patientId of patientsOf(platform, booking)) {
      pushToPatient(platform, patientId, {
        kind: "reminder",
        body: `نذكّرك بموعدك: ${arabic}\nA reminder of your appointment: ${english}`,
        url: "/portal",
        tag: id,
      });
    }
  }
}
