// A patient at a glance: complaint and allergies, the treatment plan, and the notes that everybody should see.

import type { CSSProperties } from "react";
import { isHighlighted } from "../../../../data/clinic-data/note-visibility.ts";
import { PLAN_STAGES } from "../../../../data/records/patients.ts";
import { type AllergyState, allergyStateOf } from "../../../../data/tables/allergies.ts";
import { STAGE_COLORS, STAGE_LABELS } from "../../../../data/tables/chart-constants.ts";
import { Icon, type IconName } from "../../../../kit/Icon.tsx";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { noteColor } from "../../../staff-kit/notes/note-color.ts";
import { useNoteAuthors } from "../../../staff-kit/notes/use-note-authors.ts";
import { EmptySectionAdd } from "../../../staff-kit/sections/EmptySectionAdd.tsx";
import { SectionCard, type SectionFold, WhenRead } from "../../../staff-kit/sections/SectionCard.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useChart } from "../chart-context.tsx";
import styles from "./SummaryCard.module.css";
import { stepTitle } from "./step-title.ts";

/**
 * Null means no chip at all, so a chart where nobody has recorded allergies doesn't look like one
 * without allergies.
 */
const ALLERGY: Record<AllergyState, { sign: IconName; color: string } | null> = {
  unrecorded: null,
  nkda: { sign: "tick", color: "var(--ok)" },
  danger: { sign: "warning", color: "var(--danger)" },
};

/**
 * The cast is needed because React's style type doesn't know custom properties such as `--mark`.
 */
const colored = (color: string) => ({ "--mark": color }) as CSSProperties;

/** `onAdd` leads to the treatment plan. */
export function SummaryCard({ onAdd, ...fold }: SectionFold & { onAdd: () => void }) {
  const { t, lang } = useStaff();
  const { baseline, planSteps, notes } = useChart().records;
  // Stays undefined until the plan has been read, which is not the same as an empty list: the
  // conditions below tell "not known yet" from "no live step".
  const live = planSteps.last?.filter(({ archivedAt }) => !archivedAt);
  const shown = notes.last?.filter(isHighlighted);
  // Runs before the early return, because hooks must be called in the same order on every render.
  // It gets true only once there is at least one highlighted note to sign.
  const authorOf = useNoteAuthors(Boolean(shown?.length));
  // Both lists must have been read and be empty. An unread list gives undefined here, not 0, so
  // nobody is asked to begin a plan that merely failed to load. A complaint or an allergy alone
  // doesn't keep the card.
  if (live?.length === 0 && shown?.length === 0) {
    return (
      <div data-role="summary-card">
        <EmptySectionAdd
          sectionId="summary"
          role="empty-add-summary"
          label={t.emptyAddStep}
          onClick={onAdd}
        />
      </div>
    );
  }

  // Before the baseline is read both are undefined, and the card goes on without these chips.
  const { chiefComplaint, drugAllergy } = baseline.last ?? {};
  // The state comes from free text. "No known allergies except latex" must come out as a danger,
  // and is then shown as it was written.
  const state = allergyStateOf(drugAllergy);
  const allergy = ALLERGY[state];
  // Without any step the notes decide whether there is a summary at all.
  const isUndecided = live?.length === 0 && !shown && !notes.failure;
  // The card gets no reads of its own, so complaint and allergy show even while the plan fails.
  // The first `WhenRead` waits for plan and notes together while the plan is unread or the notes
  // still decide. The second one reports notes that failed after the plan was read. It needs
  // `live`, so when both reads fail the failure is told once, with one button for both.
  return (
    <SectionCard {...fold} title={t.summaryTitle} reads={[]} data-role="summary-card">
      {(chiefComplaint?.trim() || allergy) && (
        <div className={styles.chips}>
          {chiefComplaint?.trim() && (
            <p style={colored("var(--cta)")}>
              CC · <bdi>{chiefComplaint}</bdi>
            </p>
          )}
          {allergy && (
            <p style={colored(allergy.color)}>
              {/* A plain "none" would not say what there is none of. */}
              <Icon name={allergy.sign} /> <bdi>{state === "nkda" ? t.blNkdaValue : drugAllergy}</bdi>
            </p>
          )}
        </div>
      )}
      <WhenRead reads={live && !isUndecided ? [] : [planSteps, notes]}>
        {live?.length === 0 && <p className={styles.none}>{t.noLivePlan}</p>}
        {PLAN_STAGES.flatMap((stage) => live?.filter((step) => step.stage === stage) ?? []).map((step) => (
          <p key={step.id} className={styles.step} style={colored(STAGE_COLORS[step.stage])}>
            <small>{t[STAGE_LABELS[step.stage]]}</small>
            <span {...AUTO_DIR}>
              <b>{stepTitle(step, lang)}</b>
              {step.notes && (
                <>
                  {" — "}
                  <bdi>{step.notes}</bdi>
                </>
              )}
            </span>
          </p>
        ))}
      </WhenRead>
      {live && !shown && notes.failure !== undefined && <WhenRead reads={[notes]}>{null}</WhenRead>}
      {shown && shown.length > 0 && (
        <ul className={styles.notes}>
          {shown.map((note) => (
            <li key={note.id} style={colored(noteColor(note))}>
              <span {...AUTO_DIR}>
                {note.body}{" "}
                <small>
                  — <bdi>{authorOf(note)}</bdi>
                </small>
              </span>
            </li>
          ))}
        </ul>
      )}
    </SectionCard>
  );
}
