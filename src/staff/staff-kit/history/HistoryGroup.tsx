// One heading of the history with its fields. When it is read, fields without a text are left out; the allergies are
// always there, because nobody may take "not asked" for "none".

import type { Baseline } from "../../../data/records/patients.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { FieldEditor } from "../sections/field-editor.ts";
import { type HistoryGroup as Group, type HistoryKey, RECEPTION_LOCKED_FIELDS } from "./baseline-fields.ts";
import { HistoryField } from "./HistoryField.tsx";
import styles from "./HistoryGroup.module.css";

type HistoryGroupProps = {
  group: Group;
  /** The card's own title says the same. */
  isUntitled: boolean;
  isOpen: boolean;
  /** Left out when the group can't be folded. */
  onToggle?: () => void;
  sheet: Baseline;
  editor: FieldEditor;
  isEditMode: boolean;
  reception: boolean;
  /** The clinic may have other texts by now. */
  isOld: boolean;
  /** The fields that show their whole text. */
  expanded: readonly HistoryKey[];
  onExpand: (key: HistoryKey) => void;
};

export function HistoryGroup(props: HistoryGroupProps) {
  const { group, isUntitled, isOpen, onToggle, sheet, reception, expanded, onExpand, ...field } = props;
  const { editor, isEditMode } = field;
  const { t } = useStaff();
  const isShown = (key: HistoryKey) =>
    isEditMode || key === "drugAllergy" || Boolean(sheet[key]?.trim()) || editor.editing(key);
  const shown = group.fields.filter(isShown);
  if (shown.length === 0) return null;
  const heading = (
    <>
      {group.id === "doc" && <Icon name="lock" />}
      {group.heading(t)}
    </>
  );
  return (
    <section data-bl-group={group.id} data-bl-group-open={isOpen ? "1" : "0"}>
      {!isUntitled && (
        <h4 className={styles.heading} data-doctor={group.id === "doc" || undefined}>
          {onToggle ? (
            <button
              type="button"
              data-btn="disclosure"
              data-bl-group-toggle={group.id}
              aria-expanded={isOpen}
              onClick={onToggle}
            >
              {heading}
              <Icon name="fold" />
            </button>
          ) : (
            <span>{heading}</span>
          )}
        </h4>
      )}
      {isOpen && (
        <dl className={styles.fields}>
          {shown.map((key) => (
            <HistoryField
              key={key}
              {...field}
              name={key}
              value={sheet[key] ?? ""}
              isLocked={reception && RECEPTION_LOCKED_FIELDS.includes(key)}
              reception={reception}
              isExpanded={expanded.includes(key)}
              onExpand={() => onExpand(key)}
            />
          ))}
        </dl>
      )}
    </section>
  );
}
