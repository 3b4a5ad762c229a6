// A patient's history, as it reads in a file: what brought them, then what is known under each heading. Every text is
// edited where it stands. Where to save it is up to the screen, which hands in its editor.

import { useState } from "react";
import type { Baseline, Patient } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { usePhoneTier } from "../../../kit/use-phone-tier.ts";
import { useIsOldCopy } from "../../workspace/reads/use-is-old-copy.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import badge from "../sections/badge.module.css";
import { EmptySectionAdd } from "../sections/EmptySectionAdd.tsx";
import type { FieldEditor } from "../sections/field-editor.ts";
import shell from "../sections/SectionCard.module.css";
import { SectionCard, type SectionFold, WhenRead } from "../sections/SectionCard.tsx";
import styles from "./BaselineCard.module.css";
import { ALLERGY, BASELINE_FIELDS, BASELINE_GROUPS, type HistoryKey } from "./baseline-fields.ts";
import { HistoryGroup } from "./HistoryGroup.tsx";
import { HistoryHead, type SinceEditor } from "./HistoryHead.tsx";

/**
 * Lets a screen that prepares `since` take the type from the card.
 */
export type { SinceEditor };

const COPY = { en: { done: "Done — baseline" }, ar: { done: "تم — السجل الأساسي" } };

/**
 * The screen owns the fold of the section and the edit mode; which groups are open and which texts
 * are expanded is the card's own state.
 */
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
  /**
   * This, and not `only`, chooses the plain layout: with it the groups have no titles of their own
   * and can't be folded.
   */
  subTitle?: string;
};

/**
 * Builds the groups once and puts them into one of two frames: a plain section under `subTitle`,
 * or the full card with head, badge and the offer to fill in an empty history. Texts come from the
 * last baseline read, and changes go through `editor`, so nothing here writes to the sheet.
 */
export function BaselineCard(props: BaselineCardProps) {
  const { patient, baseline, editor, since, baselineEditMode, onToggleBaselineEdit, ...rest } = props;
  // What is left in `fold` are the props of the section itself, which go on to SectionCard as they
  // are. A new prop of this card has to be taken out before, or it ends up there too.
  const { reception = false, only, subTitle, ...fold } = rest;
  const { t } = useStaff();
  const { isPhone } = usePhoneTier();
  // They stay while the section is folded.
  const [groupsOpen, setGroupsOpen] = useState<Record<string, boolean>>({});
  // Kept here and not in the field, so that a text is still expanded after its group was folded
  // and opened again.
  const [expanded, setExpanded] = useState<HistoryKey[]>([]);

  const isOld = useIsOldCopy(baseline);
  const sheet = baseline.last;
  // Undefined until a baseline is read; the groups then render nothing.
  const shown = sheet && {
    sheet,
    editor,
    reception,
    isOld,
    expanded,
    // A second call for the same key takes it out again, so one handler serves both "Show more"
    // and "Show less".
    onExpand: (key: HistoryKey) =>
      setExpanded(expanded.includes(key) ? expanded.filter((other) => other !== key) : [...expanded, key]),
  };
  // `some` compares the ids one by one because `only` has a narrower type than they do, which
  // `includes` would refuse.
  const groups = BASELINE_GROUPS[reception ? "reception" : "clinic"]
    .filter(({ id }) => !only || only.some((wanted) => wanted === id))
    .map((group) => {
      const isFixed =
        subTitle !== undefined || group.fixed === "always" || (group.fixed === "phone" && isPhone);
      // A stored choice wins, also when it is false, hence `??`. For the doctor's group nothing is
      // stored at first and isFoldedAtFirst is true, so it starts closed; the first press stores
      // true.
      const isOpen = isFixed || (groupsOpen[group.id] ?? !group.isFoldedAtFirst);
      return (
        shown && (
          <HistoryGroup
            {...shown}
            key={group.id}
            group={group}
            isUntitled={subTitle !== undefined}
            isOpen={isOpen}
            onToggle={isFixed ? undefined : () => setGroupsOpen({ ...groupsOpen, [group.id]: !isOpen })}
            isEditMode={baselineEditMode}
          />
        )
      );
    });
  // A folded section has no switch, and neither has one whose baseline isn't read yet.
  const editSwitch = fold.open && sheet && (
    <EditSwitch isOn={baselineEditMode} onToggle={onToggleBaselineEdit} />
  );

  // This layout waits for the baseline alone, since the patient is needed only in the head, which
  // it leaves out.
  if (subTitle !== undefined) {
    return (
      <section className={shell.card} data-role="baseline-card" data-baseline-part={only?.join()}>
        <h3 className={styles.partHead}>
          <button
            type="button"
            data-btn="disclosure"
            data-acc-head=""
            aria-expanded={fold.open}
            onClick={(event) => isSecondPress(event) || fold.onToggleSection()}
          >
            {subTitle}
            <Icon name="fold" />
          </button>
        </h3>
        {fold.open && (
          <div className={shell.body} data-acc-body="">
            <WhenRead reads={[baseline]}>
              {groups}
              {editSwitch}
            </WhenRead>
          </div>
        )}
      </section>
    );
  }

  // Goes through the fields of the groups, so a complaint or duration alone leaves the history
  // empty, as does a text of spaces. A recorded allergy answer such as "NKDA" makes it count as
  // filled.
  const isEmpty = Object.keys(BASELINE_FIELDS).every((key) => !sheet?.[key as HistoryKey]?.trim());
  // At the front desk a folded card keeps the allergies under the head. They get no onToggle and
  // no edit mode, but the same editor and expanded list as the groups.
  return (
    <SectionCard
      {...fold}
      title={t.baselineHistory}
      badge={<span className={badge.badge}>{t.firstVisitTag}</span>}
      controls={editSwitch}
      more={
        <>
          <HistoryHead
            patient={patient.last}
            sheet={sheet}
            editor={editor}
            since={since}
            reception={reception}
          />
          {reception && !fold.open && shown && (
            <HistoryGroup {...shown} group={ALLERGY} isUntitled isOpen isEditMode={false} />
          )}
        </>
      }
      reads={[patient, baseline]}
      data-role="baseline-card"
    >
      {groups}
      {isEmpty && !baselineEditMode && (
        <EmptySectionAdd
          sectionId="baseline"
          role="empty-add-baseline"
          label={t.emptyAddBaseline}
          onClick={onToggleBaselineEdit}
        />
      )}
    </SectionCard>
  );
}

/** Shows every field, also those without a text. */
function EditSwitch({ isOn, onToggle }: { isOn: boolean; onToggle: () => void }) {
  const { t, lang } = useStaff();
  return (
    <button
      type="button"
      className={styles.editSwitch}
      data-bl-editmode=""
      data-tap44=""
      aria-label={t.editBaselineLabel}
      aria-pressed={isOn}
      title={t.editBaselineLabel}
      onClick={onToggle}
    >
      <Icon name={isOn ? "tick" : "pencil"} /> <span>{isOn ? COPY[lang].done : t.editBaselineLabel}</span>
    </button>
  );
}
