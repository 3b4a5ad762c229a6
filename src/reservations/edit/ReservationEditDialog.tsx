// What staff can do with a booking: move it, refer it, correct it, cancel it, and open the patient's papers.
import type { Reservation } from "../../data/records/bookings.ts";

type ReservationEditDialogProps = { booking: Reservation; onClose: () => void };

export function ReservationEditDialog(_props: ReservationEditDialogProps) {
  return null;
}
