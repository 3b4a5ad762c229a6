// Bookings that the web site has confirmed at once. They hold their time; somebody at the clinic still has to look at them.
import type { Reservation } from "../../data/records/bookings.ts";

type WebsiteReviewsProps = {
  /** All bookings that were read. */
  rows: Reservation[];
  /** Separates what is ahead from what is past due. */
  now: number;
  /** The booking that is marked for a moment. */
  revealedId: string | null;
  /** To be called when it is on the screen. */
  onRevealed: () => void;
};

export function WebsiteReviews(_props: WebsiteReviewsProps) {
  return null;
}
