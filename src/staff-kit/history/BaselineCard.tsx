import type { Baseline, Patient } from "../../data/records/patients.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import type { FieldEditor } from "../sections/field-editor.ts";
import type { SectionFold } from "../sections/SectionCard.tsx";

/** The date of the first arrival while it is being changed, as "2026-12-25"; null while it isn't. */
export type SinceEditor = {
  editDateVal: string | null;
  setEditDateVal: (day: string) => void;
  onEditSince: () => void;
  onSaveEditDate: () => void;
  onCancelEditDate: () => void;
};

type BaselineCardProps = SectionFold & {
  patient: Read<Patient>;
  baseline: Read<Baseline>;
  editor: FieldEditor;
  /** For the whole card. */
  since?: SinceEditor;
  baselineEditMode: boolean;
  onToggleBaselineEdit: () => void;
  /** For the front desk: the doctor's fields can only be read. */
  reception?: boolean;
  /** Only these groups, under `subTitle`, without the head of the history. */
  only?: ("med" | "fsh")[];
  subTitle?: string;
};

export function BaselineCard(_props: BaselineCardProps) {
  return null;
}
