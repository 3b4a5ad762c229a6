// Says what to export: the whole clinic, one patient, or some days.
import { EXPORT_SCOPES } from "../../../data/records/administration.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { ChoiceButtons } from "../../../kit/fields/ChoiceButtons.tsx";
import { StaffDatePicker } from "../../staff-kit/date-picker/StaffDatePicker.tsx";
import { ChoiceField } from "../../staff-kit/slot-grid/ChoiceField.tsx";
import { ListReadState } from "../../workspace/reads/ListReadState.tsx";
import { type Read, verdictOf } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { namesOf } from "../patient-names.ts";
import { useDataSecurityTexts } from "../use-data-security-texts.ts";
import styles from "./ScopeChoice.module.css";
import type { ExportChoice } from "./use-export-jobs.ts";

type ScopeChoiceProps = {
  /**
   * The caller holds the choice. Nothing is kept here, so a field shows a new value only once
   * `onChange` has led to a new `choice`.
   */
  choice: ExportChoice;
  /**
   * Gets just the field that was changed, such as { scope: "range" }, and the caller must merge it
   * into the rest. Because ExportCard does, the patient and the days survive a switch to another
   * scope and back.
   */
  onChange: (change: Partial<ExportChoice>) => void;
  /**
   * The whole read and not only its value, since the state under the field needs its verdict and
   * its `retry`. Without a value the field has no options.
   */
  patients: Read<Patient[]>;
};

/**
 * Scope "full" needs no further field. For "range" the two days bound each other: a first day of
 * 2025-03-09 is the earliest that the second picker takes, and the second day is the latest for
 * the first. An empty day is turned into undefined, so it sets no bound.
 */
export function ScopeChoice({ choice, onChange, patients }: ScopeChoiceProps) {
  const { t, isAr } = useStaff();
  const texts = useDataSecurityTexts();
  const { scope, patientId, from, to } = choice;
  // Looked up by the ids in EXPORT_SCOPES, which also give the buttons their order. A scope added
  // there needs its text here.
  const labels = { patient: texts.scPatient, range: texts.scRange, full: texts.scFull };
  return (
    <div className={styles.choice}>
      <div className={styles.field}>
        <span>{texts.dsScope}</span>
        <ChoiceButtons
          label={texts.dsScope}
          choices={EXPORT_SCOPES.map((id) => ({ id, label: labels[id] }))}
          chosen={scope}
          onChoose={(scope) => onChange({ scope })}
          mark="data-ds-scope"
        />
      </div>
      {scope === "patient" && (
        <>
          <ChoiceField
            label={texts.dsPickPatient}
            value={patientId}
            onChange={(patientId) => onChange({ patientId })}
          >
            {namesOf(patients.value ?? [], isAr).map(([id, name]) => (
              <option key={id} value={id}>
                {name}
              </option>
            ))}
          </ChoiceField>
          <ListReadState
            verdict={verdictOf(patients)}
            scope="export-patients"
            isAr={isAr}
            loadingText={t.skLoading}
            onRetry={patients.retry}
            compact
          />
        </>
      )}
      {scope === "range" && (
        <div className={styles.days}>
          <div className={styles.field}>
            <span>{texts.dsFromL}</span>
            <StaffDatePicker
              aria-label={texts.dsFromL}
              value={from}
              max={to || undefined}
              onChange={(from) => onChange({ from })}
              allowClear
            />
          </div>
          <div className={styles.field}>
            <span>{texts.dsToL}</span>
            <StaffDatePicker
              aria-label={texts.dsToL}
              value={to}
              min={from || undefined}
              onChange={(to) => onChange({ to })}
              allowClear
            />
          </div>
        </div>
      )}
    </div>
  );
}
