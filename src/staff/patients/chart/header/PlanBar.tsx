// The treatment plan at a glance: its three stages in one line, and a card below it to change them.

import { PLAN_STAGES } from "../../../../data/records/patients.ts";
import { STAGE_LABELS } from "../../../../data/tables/chart-constants.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { SkeletonBlock } from "../../../../kit/skeletons/Skeletons.tsx";
import { useFocusBack } from "../../../../kit/use-focus-back.ts";
import { usePhoneTier } from "../../../../kit/use-phone-tier.ts";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { InlineText, NO_TEXT } from "../../../staff-kit/sections/InlineEdit.tsx";
import { WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import { isSettled } from "../chart-records.ts";
import { PlanPanel } from "../plan/PlanPanel.tsx";
import { stepTitle } from "../plan/step-title.ts";
import styles from "./PlanBar.module.css";
import type { PlanCardState } from "./use-plan-card.ts";

/**
 * Whether the card is open is kept by the caller in `plan`; this draws the bar and, when open, the
 * card. `aria-controls` names the card only while it is open, since its id isn't in the page
 * otherwise.
 */
export function PlanBar({ plan }: { plan: PlanCardState }) {
  const { t, lang } = useStaff();
  const { planSteps } = useChart().records;
  const { isPhone } = usePhoneTier();
  // Archived steps are left out once, here, so the ladder, the count and the badge agree. Before
  // the first answer the list is empty, which hides the count and the badge.
  const live = (planSteps.last ?? []).filter(({ archivedAt }) => !archivedAt);
  // Without an answer nobody knows whether there is a step.
  const noStep = planSteps.last ? "—" : "…";
  return (
    <>
      <button
        type="button"
        className={styles.tab}
        aria-expanded={plan.isOpen}
        aria-controls={plan.isOpen ? "plan-card-region" : undefined}
        onClick={plan.toggle}
        data-btn="bar"
        data-role="plan-tab"
        data-row=""
      >
        <span className={isPhone ? styles.unseen : styles.title}>{t.planPanel}</span>
        <span className={styles.ladder} data-plan-ladder="">
          {PLAN_STAGES.map((stage) => {
            // The first live step of a stage gives the title. With two live steps in the current
            // stage, the ladder shows the first one's title while the count says 2.
            const step = live.find((step) => step.stage === stage);
            const title = step ? stepTitle(step, lang) : noStep;
            // Ends in the step's title, in "—" when the plan was read and the stage has no step,
            // or in "…" when there is no answer yet.
            const text = `${t[STAGE_LABELS[stage]]}: ${title}`;
            // A phone has room for the title of the current stage; the others become marks without
            // text. `role="img"` and the label give a mark's meaning to screen readers. `||
            // undefined` leaves `data-empty` off when there is a step, where `false` would be
            // written out as "false" and still match a selector for the attribute.
            if (isPhone && stage !== "current") {
              return (
                <span
                  key={stage}
                  role="img"
                  aria-label={text}
                  title={text}
                  data-stage={stage}
                  data-empty={!step || undefined}
                />
              );
            }
            // The stage's name is shown at once, and a placeholder holds the title's place until
            // the read is settled. The current stage gets a wider one, 96 against 64.
            return (
              <span key={stage} className={styles.stage} data-stage={stage}>
                <small>{t[STAGE_LABELS[stage]]}</small>
                {isSettled(planSteps) ? (
                  <b {...AUTO_DIR}>{title}</b>
                ) : (
                  <SkeletonBlock w={stage === "current" ? 96 : 64} />
                )}
              </span>
            );
          })}
        </span>
        {live.length > 0 && <span className={styles.count}>{live.length}</span>}
        <Icon name="fold" />
      </button>
      {plan.isOpen && (
        <div id="plan-card-region" className={styles.card} data-role="plan-card">
          {live.length > 0 && (
            <span className={styles.badge}>
              <Icon name="tick" /> {t.ongoingPlan}
            </span>
          )}
          <Management />
          <PlanPanel />
        </div>
      )}
    </>
  );
}

/**
 * The management text belongs to the history, not to the plan's steps: it comes from
 * `records.baseline`, the same record that the complaint chip reads, and is edited through the
 * chart's shared editor under the key "management". It therefore waits for that read and not for
 * `planSteps`.
 */
function Management() {
  const { t, lang } = useStaff();
  const { editor, records } = useChart();
  const isEdited = editor.editing("management");
  // Called outside the branches below, as hooks must be, though its ref is on the button, which is
  // gone while the text is edited.
  const opener = useFocusBack(isEdited);
  // A missing history and a missing text both become "". Text of nothing but spaces counts as none
  // as well: the button then shows the NO_TEXT wording and can still be pressed to write the first
  // text.
  const text = records.baseline.last?.management ?? "";
  return (
    <div className={styles.management}>
      <h3>{t.management}</h3>
      <WhenRead reads={[records.baseline]}>
        {isEdited ? (
          <InlineText {...editor.field("management")} label={t.management} placeholder={t.mgmtPh} />
        ) : (
          <button
            ref={opener}
            type="button"
            className={styles.text}
            data-mgmt-edit=""
            onClick={() => editor.startEdit("management")}
          >
            {text.trim() ? <span {...AUTO_DIR}>{text}</span> : <i>{NO_TEXT[lang]}</i>}
            <Icon name="pencil" />
          </button>
        )}
      </WhenRead>
    </div>
  );
}
