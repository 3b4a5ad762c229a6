// The treatment plan in three stages: the step that is done, the one under way, and the one that comes next.
import type { CSSProperties } from "react";
import type { PlanStep } from "../../../data/records/patients.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { PLAN_STAGES, STAGE_COLORS } from "../constants.ts";
import styles from "./PlanPanel.module.css";
import "../../../staff-kit/sections/tap44.css";
import { StepForm } from "./StepForm.tsx";
import { type PlanChanges, usePlanChanges } from "./use-plan-changes.ts";

/**
 * Shown for a step whose title is empty or only spaces, so that its button still has words to
 * press.
 */
const COPY = { en: { untitled: "(untitled)" }, ar: { untitled: "(بلا عنوان)" } };

/**
 * Calls `usePlanChanges` once for all the stages, so that they share one open edit, one question
 * about advancing and one busy flag. Without an answer in `planSteps.last`, `Stages` gets an empty
 * list.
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

function Stages({ steps, changes }: { steps: PlanStep[]; changes: PlanChanges }) {
  const { t } = useStaff();
  const { open } = changes.edits;
  // The key of an open edit is the id of a stored step, or the name of the stage for a new one.
  // The key "next" matches no id, so the line below finds it among the stages; if neither matches,
  // no stage shows a form.
  const edited = steps.find(({ id }) => id === open?.key);
  const editedStage = edited?.stage ?? PLAN_STAGES.find((stage) => stage === open?.key);
  // Archived steps are not shown. The search above still takes them in, so a form that is open on
  // a step stays when that step is archived meanwhile.
  const live = steps.filter(({ archivedAt }) => !archivedAt);
  // The plan can't be advanced while a form is open, nor when "past" is the only stage with a live
  // step.
  const canAdvance = !editedStage && live.some(({ stage }) => stage !== "past");
  const labels = { past: t.stagePast, current: t.stageCurrent, next: t.stageNext };
  return (
    <div className={styles.stages} data-plan-grid="">
      {PLAN_STAGES.map((stage) => (
        <div
          key={stage}
          className={styles.stage}
          style={{ "--stage": STAGE_COLORS[stage] } as CSSProperties}
          data-stage={stage}
        >
          <div className={styles.head}>
            <h4>{labels[stage]}</h4>
            {stage === "current" && canAdvance && <Advance changes={changes} />}
          </div>
          {open && stage === editedStage ? (
            <StepForm key={open.key} stage={stage} stepId={edited?.id} edit={open} changes={changes} />
          ) : (
            <Step
              step={live.find((step) => step.stage === stage)}
              onEdit={(step) => {
                // Without a step the form starts with two empty texts, filed under its stage.
                const { title = "", notes = "" } = step ?? {};
                changes.edits.start(step?.id ?? stage, { title, notes });
              }}
            />
          )}
        </div>
      ))}
    </div>
  );
}

type StepProps = { step: PlanStep | undefined; onEdit: (step: PlanStep | undefined) => void };

function Step({ step, onEdit }: StepProps) {
  const { t, lang } = useStaff();
  if (!step) {
    return (
      <button type="button" className={styles.add} onClick={() => onEdit(undefined)}>
        {t.addStep}
      </button>
    );
  }
  return (
    <>
      <button type="button" className={styles.step} data-tap44="" onClick={() => onEdit(step)}>
        <span {...AUTO_DIR}>{step.title.trim() || COPY[lang].untitled}</span>{" "}
        <span aria-hidden="true">✎</span>
      </button>
      {step.notes && (
        <p className={styles.notes} {...AUTO_DIR}>
          {step.notes}
        </p>
      )}
    </>
  );
}

/**
 * Asks before it moves the plan: the first press only sets `isAsking`, which puts a confirming and
 * a cancelling button in place of this one. `advance` takes the question away when it has an
 * outcome; after a failed request it stays, so staff can press again.
 */
function Advance({ changes }: { changes: PlanChanges }) {
  const { t } = useStaff();
  const { busy, isAsking, setAsking, advance } = changes;
  if (!isAsking) {
    return (
      <button
        type="button"
        className={styles.advance}
        data-tap44=""
        title={t.advanceConfirm}
        onClick={() => setAsking(true)}
      >
        {t.advancePlan} <span aria-hidden="true">→</span>
      </button>
    );
  }
  // The confirming button appears where the first one was, so the rest of a double click could
  // land on it. A press that `isSecondPress` recognises therefore never reaches `advance`.
  return (
    <>
      <button
        type="button"
        data-btn="solid"
        aria-busy={busy}
        disabled={busy}
        onClick={(event) => isSecondPress(event) || void advance()}
      >
        {t.advancePlan} ✓
      </button>
      <button type="button" data-btn="danger" onClick={() => setAsking(false)}>
        {t.cancel}
      </button>
    </>
  );
}
