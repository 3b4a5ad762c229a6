import type { Id, Iso } from "../../../data/records/session.ts";

export type RxSheetProps = {
  patientId: Id;
  onClose: () => void;
  /** A prescription, or a report on the whole file. */
  initialMode?: "rx" | "report";
  /** A line above the choices, such as the name on the booking from which it was opened. */
  titleNote?: string;
  /** Today when absent. */
  sheetDate?: Iso;
};

export function RxSheet(_props: RxSheetProps) {
  return null;
}
