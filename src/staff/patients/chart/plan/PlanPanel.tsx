// The treatment plan in three stages: the step that is done, the one under way, and the one that comes next.

import { type CSSProperties, useRef } from "react";
import { PLAN_STAGES, type PlanStep } from "../../../../data/records/patients.ts";
import { STAGE_COLORS, STAGE_LABELS } from "../../../../data/tables/chart-constants.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./PlanPanel.module.css";
import "../../../staff-kit/sections/tap44.css";
import { StepForm, type StepFormProps } from "./StepForm.tsx";
import { stepTitle } from "./step-title.ts";
import { type PlanChanges, usePlanChanges } from "./use-plan-changes.ts";

/**
 * `usePlanChanges` is called once, here, so the three stages share one open form and one state of
 * advancing.
 */
export function PlanPanel() {
  const { t } = useStaff();
  const { planSteps } = useChart().records;
  const changes = usePlanChanges();
  return (
    <section className={styles.panel} data-role="plan-panel">
      <h3>{t.planPanel}</h3>
      <WhenRead reads={[planSteps]}>
        <Stages steps={planSteps.last ?? []} changes={changes} />
      </WhenRead>
    </section>
  );
}

/**
 * Gives each stage its live step and decides where the open form stands and whether the plan may
 * advance.
 */
function Stages({ steps, changes }: { steps: PlanStep[]; changes: PlanChanges }) {
  const { open } = changes.edits;
  // An edit's key is the id of a step or, for a stage that had none, the name of the stage. The
  // first lookup covers steps and the second covers stages.
  const edited = steps.find(({ id }) => id === open?.key);
  const stageNow = edited?.stage ?? PLAN_STAGES.find((stage) => stage === open?.key);
  const editedStage = useStageAtFirst(open?.startedAs, stageNow);
  const live = steps.filter(({ archivedAt }) => !archivedAt);
  // No advancing while a form is open, nor when only the past stage is filled, as nothing would be
  // left to move.
  const canAdvance = !editedStage && live.some(({ stage }) => stage !== "past");
  return (
    <div className={styles.stages} data-plan-grid="">
      {PLAN_STAGES.map((stage) => (
        <Stage
          key={stage}
          stage={stage}
          step={live.find((step) => step.stage === stage)}
          edited={open && stage === editedStage ? { stepId: edited?.id, edit: open } : null}
          canAdvance={stage === "current" && canAdvance}
          changes={changes}
        />
      ))}
    </div>
  );
}

/** A form stays where it was opened: if a colleague moves the plan on, what somebody is typing would go to another field. */
function useStageAtFirst(form: string | undefined, stage: PlanStep["stage"] | undefined) {
  // `startedAs` tells one form from the next. The ref is updated during render, so a new form has
  // its stage in the same pass.
  const first = useRef({ form, stage });
  if (first.current.form !== form) first.current = { form, stage };
  // If a form opened under `next` and its step has since become `current`, this still answers
  // `next`. Without a stage now, because no form is open or its step is gone, it answers undefined
  // and no stage shows a form.
  return stage && first.current.stage;
}

type StageProps = {
  /**
   * `step` is undefined for a stage that has no live step; the stage then offers to add one.
   */
  stage: PlanStep["stage"];
  step: PlanStep | undefined;
  /** What is being written here. */
  edited: Pick<StepFormProps, "stepId" | "edit"> | null;
  canAdvance: boolean;
  changes: PlanChanges;
};

function Stage({ stage, step, edited, canAdvance, changes }: StageProps) {
  const { t, lang } = useStaff();
  // The form replaces the button that opened it. Both buttons below carry this ref, since saving a
  // first step brings back the other one.
  const opener = useFocusBack(edited !== null);
  const { title = "", notes = "" } = step ?? {};
  // An empty stage has no id to edit, so its own name serves as the key, which `Stages` resolves.
  // The form starts from the present title and notes, or from empty strings.
  const edit = () => changes.edits.start(step?.id ?? stage, { title, notes });
  return (
    <div
      className={styles.stage}
      style={{ "--stage": STAGE_COLORS[stage] } as CSSProperties}
      data-stage={stage}
    >
      <div className={styles.head}>
        <h4>{t[STAGE_LABELS[stage]]}</h4>
        {canAdvance && <Advance changes={changes} />}
      </div>
      {edited ? (
        <StepForm stage={stage} {...edited} changes={changes} />
      ) : step ? (
        <button ref={opener} type="button" className={styles.step} data-tap44="" onClick={edit}>
          <span {...AUTO_DIR}>{stepTitle(step, lang)}</span> <Icon name="pencil" />
        </button>
      ) : (
        <button ref={opener} type="button" className={styles.add} onClick={edit}>
          {t.addStep}
        </button>
      )}
      {!edited && notes && (
        <p className={styles.notes} {...AUTO_DIR}>
          {notes}
        </p>
      )}
    </div>
  );
}

/**
 * Advancing takes two presses: the first only asks, and the button that replaces it carries the
 * step out.
 */
function Advance({ changes }: { changes: PlanChanges }) {
  const { t } = useStaff();
  const { busy, isAsking, askToAdvance, stopAsking, advance } = changes;
  if (!isAsking) {
    return (
      <button
        type="button"
        className={styles.advance}
        data-tap44=""
        title={t.advanceConfirm}
        onClick={askToAdvance}
      >
        {t.advancePlan} <Icon name="go" />
      </button>
    );
  }
  // A press that `isSecondPress` recognizes is ignored, so a quick double press on the first
  // button doesn't also confirm. While the change is under way, both buttons are disabled.
  return (
    <>
      <button
        type="button"
        data-btn="solid"
        aria-busy={busy}
        disabled={busy}
        onClick={(event) => isSecondPress(event) || void advance()}
      >
        {t.advancePlan} <Icon name="tick" />
      </button>
      <button type="button" data-btn="back" disabled={busy} onClick={stopAsking}>
        {t.cancel}
      </button>
    </>
  );
}
