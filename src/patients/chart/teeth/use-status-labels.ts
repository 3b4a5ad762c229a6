/*
 * Pairs each tooth status with its text in the staff's language; the Record type demands a label
 * for every status.
 */
import type { ToothRecord } from "../../../data/records/chart.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";

export function useStatusLabels(): Record<ToothRecord["status"], string> {
  const { t } = useStaff();
  return { ok: t.toothOk, watch: t.toothWatch, problem: t.toothProblem };
}
