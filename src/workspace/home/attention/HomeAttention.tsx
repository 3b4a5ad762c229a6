// What wants somebody's attention now: highlighted notes, late and missed bookings, urgent alerts.
import type { Reservation } from "../../../data/records/bookings.ts";
import type { OpenProfile } from "../open-profile.ts";

type HomeAttentionProps = {
  overdue: Reservation[];
  noShows: Reservation[];
  /** Among them an alert finds the booking that it is about. */
  reservations: Reservation[];
  /** The clinic's time zone. */
  tz: string;
  loaded: boolean;
  onOpenProfile: OpenProfile;
};

export const HomeAttention = (_: HomeAttentionProps) => null;
