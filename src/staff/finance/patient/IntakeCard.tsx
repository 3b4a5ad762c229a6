// What the reception asks a new patient: history, complaint and the day of the first visit. The dentist does the rest.
import { useState } from "react";
import type { Baseline, Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { allergyStateOf } from "../../../data/tables/allergies.ts";
import { BaselineCard } from "../../staff-kit/history/BaselineCard.tsx";
import { BASELINE_FIELDS } from "../../staff-kit/history/baseline-fields.ts";
import { useSinceEditor } from "../../staff-kit/history/use-since-editor.ts";
import { useFieldEditor } from "../../staff-kit/sections/use-field-editor.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./IntakeCard.module.css";
import { useIntakeTexts } from "./intake-texts.ts";

type IntakeCardProps = { patientId: Id; patient: Read<Patient>; baseline: Read<Baseline> };

export function IntakeCard({ patientId, patient, baseline }: IntakeCardProps) {
  const { t } = useStaff();
  const editor = useFieldEditor(patientId, patient, useIntakeTexts(patientId, baseline));
  const since = useSinceEditor(patientId, patient);
  const [isOpen, setOpen] = useState<boolean>();
  // The bill below is what matters, once the allergies are known and nothing is half typed.
  if (isOpen === undefined && baseline.last) {
    const isAsked = allergyStateOf(baseline.last.drugAllergy) !== "unrecorded";
    setOpen(!isAsked || Object.keys(BASELINE_FIELDS).some(editor.editing));
  }
  const [isEditMode, setEditMode] = useState(true);
  return (
    <div className={styles.intake} data-role="reception-intake">
      <header>
        <h3>{t.recIntakeTitle}</h3>
        <p>{t.recIntakeHint}</p>
      </header>
      <BaselineCard
        {...{ patient, baseline, editor, since }}
        reception
        // Says why when it couldn't be read: nobody may take that for "no allergies".
        open={isOpen ?? baseline.failure !== undefined}
        onToggleSection={() => setOpen(!isOpen)}
        baselineEditMode={isEditMode}
        onToggleBaselineEdit={() => setEditMode(!isEditMode)}
      />
    </div>
  );
}
