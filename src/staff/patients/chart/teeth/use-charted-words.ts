// What is charted of a tooth, in words: its status, and where there are any its condition, procedure and surfaces.
import type { ToothRecord } from "../../../../data/records/chart.ts";
import { TOOTH_STATUSES } from "../../../../data/tables/chart-constants.ts";
import { toothConditionLabel, toothProcedureLabel } from "../../../../data/tables/teeth.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";

export function useChartedWords(mark: ToothRecord | undefined): string[] {
  const { t, isAr } = useStaff();
  if (!mark) return [];
  const { status, condition, procedureStatus, surfaces } = mark;
  const label = TOOTH_STATUSES.find(({ id }) => id === status)?.label;
  return [
    label ? t[label] : "",
    condition ? toothConditionLabel(condition, isAr) : "",
    procedureStatus ? toothProcedureLabel(procedureStatus, isAr) : "",
    surfaces.join(""),
  ].filter(Boolean);
}

/** What a screen reader says of a tooth: all that is charted. */
export function useToothDescription(tooth: string, name: string, mark: ToothRecord | undefined): string {
  const { t } = useStaff();
  const words = useChartedWords(mark);
  const title = `${t.toothAria} ${name}${name === tooth ? "" : ` (FDI ${tooth})`}`;
  if (!mark) return `${title} — ${t.toothUnmarked}`;
  return `${title} — ${words.join(" · ")}${mark.note ? `: ${mark.note}` : ""}`;
}
