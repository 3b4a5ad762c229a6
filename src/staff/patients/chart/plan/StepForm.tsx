// One step of the treatment plan while it is written.
import type { PlanStep } from "../../../../data/records/patients.ts";
import type { Id } from "../../../../data/records/session.ts";
import { openedIntoView } from "../../../../kit/into-view.ts";
import { InlineText } from "../../../staff-kit/sections/InlineEdit.tsx";
import type { Edit } from "../../../staff-kit/sections/use-edits.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PlanPanel.module.css";
import type { PlanChanges, StepText } from "./use-plan-changes.ts";

/**
 * A new step has no id yet, so the stage decides where it goes. Once a step has an id, saving
 * works by that id and the stage isn't sent.
 */
export type StepFormProps = {
  stage: PlanStep["stage"];
  /** Missing for a new step. */
  stepId: Id | undefined;
  /**
   * The key names this one edit when it is cancelled. Typing passes no key, so the form has to
   * show the edit that is open.
   */
  edit: Edit<StepText> & { key: string };
  changes: PlanChanges;
};

/**
 * Holds no text itself: both fields show the edit, and each change goes back through `edits.type`
 * with just the field that changed. The title takes the focus, so the notes are told not to.
 * Saving, from the notes field, updates the step if there is an id and adds one otherwise.
 */
export function StepForm({ stage, stepId, edit, changes }: StepFormProps) {
  const { t } = useStaff();
  const { edits } = changes;
  return (
    <div ref={openedIntoView} className={styles.form}>
      <input
        data-field=""
        dir="auto"
        // biome-ignore lint/a11y/noAutofocus: the person has just pressed this step
        autoFocus
        aria-label={t.stepTitlePh}
        placeholder={t.stepTitlePh}
        value={edit.fields.title}
        onChange={(event) => edits.type({ title: event.target.value })}
      />
      <InlineText
        label={t.stepNotesPh}
        placeholder={t.stepNotesPh}
        minRows={2}
        autoFocus={false}
        glyphId={`plan:${stage}`}
        value={edit.fields.notes}
        onChange={(notes) => edits.type({ notes })}
        onSave={() => void (stepId ? changes.saveStep(stepId, edit) : changes.addStep(stage, edit))}
        onCancel={() => edits.cancel(edit.key)}
        busy={edits.busy}
      />
    </div>
  );
}
