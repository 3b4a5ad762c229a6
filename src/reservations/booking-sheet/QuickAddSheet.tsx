// Books one visit: for whom, how long, when and with which dentist.
import type { Reservation } from "../../data/records/bookings.ts";
import type { QuickAddPrefill } from "./prefill.ts";

type QuickAddSheetProps = {
  prefill?: QuickAddPrefill;
  onClose: () => void;
  /** The clinic has the booking. */
  onBooked: (booking: Reservation) => void;
};

export function QuickAddSheet(_props: QuickAddSheetProps) {
  return null;
}
