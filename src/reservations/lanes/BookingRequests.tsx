// Requests from the web site that wait for the clinic's approval. They hold no time until then.
import type { Reservation } from "../../data/records/bookings.ts";

type BookingRequestsProps = {
  /** All bookings that were read. */
  rows: Reservation[];
  /** Separates what is ahead from what is past due. */
  now: number;
  /** The booking that is marked for a moment. */
  revealedId: string | null;
  /** To be called when it is on the screen. */
  onRevealed: () => void;
};

export function BookingRequests(_props: BookingRequestsProps) {
  return null;
}
