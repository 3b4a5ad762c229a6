// Asks before an arrival is taken back.
import type { Reservation } from "../../data/records/bookings.ts";

type RevertArrivalDialogProps = { booking: Reservation; onClose: () => void };

export function RevertArrivalDialog(_props: RevertArrivalDialogProps) {
  return null;
}
