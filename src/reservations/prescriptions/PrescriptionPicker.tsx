// The patients of the chosen day, to print a prescription for one of them.
import type { Reservation } from "../../data/records/bookings.ts";
import type { DayKey } from "../../data/records/session.ts";

type PrescriptionPickerProps = { day: DayKey; bookings: Reservation[]; onClose: () => void };

export function PrescriptionPicker(_props: PrescriptionPickerProps) {
  return null;
}
