// The messages that confirmed the demonstration's bookings, as a messaging service would have reported on them.
import type { Reservation } from "../../src/data/records/bookings.ts";
import { visitTimeOf } from "../areas/bookings/booking-news.ts";
import { type ClinicWriter, minutesAfter } from "./clinic-writer.ts";

/** Minutes until each stage. Every dentist's messages take turns with them. */
const fates = [
  { sentAt: 0, deliveredAt: 1, readAt: 9 },
  { sentAt: 0, deliveredAt: 1, readAt: 4 },
  { sentAt: 0, deliveredAt: 2 },
  { sentAt: 0, deliveredAt: 1, readAt: 12 },
  { failedAt: 0 },
  { sentAt: 0, deliveredAt: 1, readAt: 2 },
  { sentAt: 0 },
];

/**
 * The bookings must already be in the store, since the messages are made from what the query finds
 * there.
 */
export function seedPhoneMessages(writer: ClinicWriter): void {
  const { platform, clinicId } = writer;
  // Requests not yet confirmed have no message. The limit of 15 minutes lies beyond the longest
  // stage, 12 minutes, so no message is delivered or read in the future. Numbering by createdAt
  // and then id gives a fixed turn even when two bookings share a time.
  const bookings = platform.store.all<Reservation & { createdAt: string; turn: number }>(
    `select *, row_number() over (partition by assignedClinicianId order by createdAt, id) as turn
     from reservations where clinicId = ? and status <> 'requested' and createdAt < ?`,
    clinicId,
    minutesAfter(platform.clock.iso(), -15),
  );
  for (const { id, mobilePhone, slotStart, createdAt, turn } of bookings) {
    // Turns start at 1 and there are seven fates, so a dentist's first booking takes fates[1], the
    // fourth takes fates[4], which failed, and the seventh wraps round to fates[0].
    const stages = Object.entries(fates[turn % fates.length] ?? {});
    // Each stage name is also the name of a field. Stages a message never reached are left out,
    // and all minutes count from createdAt, not from the stage before.
    writer.add("phoneMessages", {
      reservationId: id,
      phone: mobilePhone,
      body: `تأكّد موعدك: ${visitTimeOf(platform, clinicId, slotStart, true)}`,
      createdAt,
      ...Object.fromEntries(stages.map(([stage, minutes]) => [stage, minutesAfter(createdAt, minutes)])),
    });
  }
}
