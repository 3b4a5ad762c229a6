// Where staff keep the clinic's saved filters and their sections in order.
import type { PatientFilters } from "./use-patient-filters.ts";

export type PatientFilterManagerDialogProps = {
  /** Of the screen that has opened it, which shows each change at once. */
  pf: PatientFilters;
  onClose: () => void;
};

export function PatientFilterManagerDialog(_: PatientFilterManagerDialogProps) {
  return null;
}
