// Whether patients hear that the clinic cancels their booking, and why. The platform tells them by this rule, and the form
// shows it to whoever types the reason.
import type { Reservation } from "../records/bookings.ts";
import { dayKeyInTz } from "./clinic-days.ts";

/** Nobody needs to hear of such a booking any more, unless it was a request without an answer. */
export const isDayOver = (
  { slotStart }: Pick<Reservation, "slotStart">,
  zone: string,
  now: number,
): boolean => dayKeyInTz(slotStart, zone) < dayKeyInTz(now, zone);

/** Where the patient reads it: on the booking's card in the portal, only in a message, or nowhere. */
export function whereCancelIsRead(
  booking: Pick<Reservation, "reasonGoesTo" | "channel" | "slotStart">,
  zone: string,
  now: number,
): "card" | "message" | null {
  const { reasonGoesTo, channel, slotStart } = booking;
  if (!reasonGoesTo || isDayOver(booking, zone, now)) return null;
  // The portal no longer shows a canceled visit whose time has passed.
  if (reasonGoesTo === "portal" && Date.parse(slotStart) > now) return "card";
  return channel === "website" ? "message" : null;
}
