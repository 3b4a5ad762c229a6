// Opens the prescription of a booking's patient. Without a file there is nothing to print from, so it offers to make one.
import type { PrescriptionTarget } from "../board.ts";

type PrescriptionDoorProps = { target: PrescriptionTarget; onClose: () => void };

export function PrescriptionDoor(_props: PrescriptionDoorProps) {
  return null;
}
