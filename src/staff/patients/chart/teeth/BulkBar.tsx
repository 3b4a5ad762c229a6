// What is done to all selected teeth at once. Those that were not saved stay selected.
import { useState } from "react";
import type { ToothChanges } from "../../../../data/api/clinic/chart.ts";
import { TOOTH_CONDITIONS, toothConditionLabel } from "../../../../data/tables/teeth.ts";
import { isSecondPress } from "../../../../kit/second-press.ts";
import { useIsHere } from "../../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../../kit/use-one-write.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./BulkBar.module.css";
import { StatusButtons } from "./StatusButtons.tsx";
import panel from "./ToothPanel.module.css";
import type { ToothWrites } from "./use-tooth-writes.ts";

/**
 * The id ties each condition button to the hint below that says why it can't be pressed. The hint
 * is drawn only while a tooth is unmarked, and the buttons refer to it under the same condition,
 * so the reference always has its target.
 */
const BLOCKED = "wf-tooth-bulk-hint";

type BulkBarProps = {
  selected: readonly string[];
  onSelect: (teeth: string[]) => void;
  nameOf: (tooth: string) => string;
  writes: ToothWrites;
};

/**
 * The selection belongs to the caller. This bar changes it through `onSelect`: with an empty list
 * to clear it, and with the teeth that failed after a save that went through in part.
 */
export function BulkBar({ selected, onSelect, nameOf, writes }: BulkBarProps) {
  const { t, isAr, showFailure } = useStaff();
  const { busy, run } = useOneWrite();
  const isHere = useIsHere();
  // `failed` is the very array that goes to `onSelect`, and the message is drawn only while
  // `selected` is that same array. A caller that hands back a copy would hide it. `tried` is kept
  // because `selected` has shrunk to the failures by then.
  const [refusal, setRefusal] = useState<{ tried: number; failed: string[] } | null>(null);
  const unmarked = selected.filter((tooth) => !writes.marks.has(tooth)).length;
  /** What all of them have shows as pressed, so that people see what they did: the drawing has no conditions. */
  const ofAll = <Field extends "status" | "condition">(field: Field) => {
    // One distinct value means that all agree. A tooth without a mark counts as undefined, so
    // "watch" beside an unmarked tooth makes two values, and nothing shows as pressed.
    const [first, ...others] = new Set(selected.map((tooth) => writes.marks.get(tooth)?.[field]));
    return others.length === 0 ? first : undefined;
  };

  async function apply(change: ToothChanges): Promise<void> {
    setRefusal(null);
    const failed = await writes.changeAll(selected, change);
    if (failed.length === 0) return;
    // `selected` is still the list from the time of the press, so with 3 teeth and 1 failure the
    // message counts 2 of 3.
    const tried = selected.length;
    // When the bar has gone during the save, its own message would have no place, so the failure
    // is told through the workspace, with the names inside the sentence.
    if (!isHere.current)
      return showFailure(t.toothBulkPartial(tried - failed.length, tried, namesOf(failed)));
    setRefusal({ tried, failed });
    onSelect(failed);
  }

  const namesOf = (teeth: string[]) => teeth.map(nameOf).join(isAr ? "، " : ", ");

  return (
    <section
      className={styles.bar}
      aria-label={t.toothMulti}
      aria-busy={busy}
      data-tooth-selection-bar=""
      data-tooth-bulk-unmarked={unmarked || undefined}
    >
      <header className={styles.head}>
        <p>
          <strong data-tooth-selection-count="">{t.toothSelected(selected.length)}</strong>{" "}
          <bdi dir="ltr">{selected.map(nameOf).join(" · ")}</bdi>
        </p>
        <button type="button" data-tooth-selection-clear="" disabled={busy} onClick={() => onSelect([])}>
          {t.toothClearSelection}
        </button>
      </header>
      {/* It is about this selection, so it goes with it. */}
      {refusal?.failed === selected && (
        <p
          className={panel.refusal}
          role="alert"
          data-tooth-refusal=""
          data-tooth-bulk-refusal="1"
          data-tooth-bulk-failed={refusal.failed.join(" ")}
        >
          {t.toothBulkPartial(refusal.tried - refusal.failed.length, refusal.tried, "")}
          {/* The lines of a name such as "6┘" say which side it is. */}
          <bdi dir="ltr">{namesOf(refusal.failed)}</bdi>
        </p>
      )}
      <StatusButtons
        pressed={ofAll("status")}
        busy={busy}
        markOf={(status) => ({ "data-tooth-bulk-status": status })}
        onPress={(status) => void run(() => apply({ status }))}
      />
      <div className={styles.conditions}>
        {TOOTH_CONDITIONS.map(({ id }) => (
          <button
            key={id}
            type="button"
            className={panel.chip}
            disabled={busy || unmarked > 0}
            aria-pressed={ofAll("condition") === id}
            aria-describedby={unmarked > 0 ? BLOCKED : undefined}
            data-tooth-bulk-condition={id}
            onClick={(event) => isSecondPress(event) || void run(() => apply({ condition: id }))}
          >
            {toothConditionLabel(id, isAr)}
          </button>
        ))}
      </div>
      {unmarked > 0 && (
        <p
          id={BLOCKED}
          className={panel.hint}
          data-tooth-bulk-blocked=""
          data-tooth-bulk-blocked-count={unmarked}
        >
          {t.toothBulkNeedsStatus(unmarked, selected.length)}
        </p>
      )}
    </section>
  );
}
