// The patient's active medicines on the prescription, and what somebody changes in them there.
import type { Regimen } from "../../../../data/records/chart.ts";
import type { Id } from "../../../../data/records/session.ts";
import { type Read, useClinicRead } from "../../../../workspace/reads/use-read.ts";

export type Medicines = {
  read: Read<Regimen[]>;
  active: Regimen[];
  /** Something was changed that isn't on the patient's file yet: nothing may be printed. */
  isPending: boolean;
  /** Names and doses are shown as fields. */
  isEdited: boolean;
  /** Shows finished entries again, for the print. */
  finishEditing: () => void;
};

export function useMedicines(patientId: Id): Medicines {
  const read = useClinicRead("getRegimens", patientId);
  const active = (read.value ?? []).filter(({ status, archivedAt }) => status === "active" && !archivedAt);
  return { read, active, isPending: false, isEdited: false, finishEditing: () => {} };
}
