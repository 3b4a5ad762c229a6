// Reminds patients of their visits, on the phones that get their alerts.
import type { Area, Platform } from "../../core/platform.ts";
import { pushToPatient } from "../alerts/push-sending.ts";
import { wordsForPatient } from "./booking-news.ts";
import { bookingRecords } from "./booking-records.ts";
import { patientsOf } from "./whose-booking.ts";

export const visitReminders: Area = {
  name: "visit-reminders",
  everyMinute: remindOfVisits,
};

const DAY = 24 * 60 * 60_000;

/** SQL: 24 hours before the visit, written as the store writes times. */
const DUE = "strftime('%Y-%m-%dT%H:%M:%fZ', slotStart, '-24 hours')";

/**
 * A reminder is due once, 24 hours before the visit. One that was moved after its reminder is due again. A visit that was
 * booked or moved later than that needs none: the patient has just heard of it.
 */
function remindOfVisits(platform: Platform, clinicId: string): void {
  const { store, clock } = platform;
  const due = store.all<{ id: string }>(
    `select id from reservations
     where clinicId = ? and slotStart > ? and slotStart <= ?
       and status = 'booked' and coalesce(patientId, bookedInPortalOf) is not null and archivedAt is null
       and coalesce(remindedAt, '') < ${DUE}
       and max(createdAt, coalesce(confirmedAt, ''), coalesce(rescheduledAt, '')) <= ${DUE}`,
    clinicId,
    clock.iso(),
    new Date(clock.now() + DAY).toISOString(),
  );
  for (const { id } of due) {
    store.update("reservations", id, { remindedAt: clock.iso() });
    const booking = bookingRecords.made({ platform, who: { clinicId } }, id);
    const body = wordsForPatient(platform, clinicId, "reminder", booking).join("\n");
    for (const patientId of patientsOf(platform, booking)) {
      pushToPatient(platform, patientId, { kind: "reminder", body, url: "/portal", tag: id });
    }
  }
}
