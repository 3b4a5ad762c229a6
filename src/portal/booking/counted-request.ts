// When the answer to a request was lost, the clinic may have that request all the same. It counts then, whatever the
// patient changed before they sent the form again.
import type { PortalBookingDraft } from "../../data/api/portal/booking.ts";
import type { PortalBooking } from "../../data/records/portal.ts";

/** Whether the clinic has an earlier request than the one that was sent last. */
export type EarlierCounts = "yes" | "maybe" | "no";

/** `unclear`: the requests before, whose answers were lost. An answer tells only the day and time of its booking. */
export function earlierCounts(
  booking: PortalBooking,
  latest: PortalBookingDraft,
  unclear: PortalBookingDraft[],
): EarlierCounts {
  const isBooked = ({ dateKey, time }: PortalBookingDraft) =>
    dateKey === booking.dateKey && time === booking.time;
  if (!isBooked(latest)) return "yes";
  const isOther = ({ serviceId, teamId, note }: PortalBookingDraft) =>
    serviceId !== latest.serviceId || teamId !== latest.teamId || note !== latest.note;
  return unclear.some((draft) => isBooked(draft) && isOther(draft)) ? "maybe" : "no";
}
