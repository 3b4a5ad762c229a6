// Chooses single months, which need not follow one another.
import { useState } from "react";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import styles from "./MonthsPicker.module.css";
import type { MonthChoice } from "./month-choices.ts";

type MonthsPickerProps = {
  /**
   * Shown in the order given, which is the newest first when they come from `monthChoices`.
   */
  choices: MonthChoice[];
  applied: string[];
  /** Gets at least one month, the earliest first. */
  onApply: (months: string[]) => void;
  onClose: () => void;
};

/**
 * Works on a draft: ticks stay in here until they are applied, so closing the dialog leaves the
 * period as it was.
 */
export function MonthsPicker({ choices, applied, onApply, onClose }: MonthsPickerProps) {
  const { t: shared } = useStaff();
  const t = useAnalyticsTexts();
  // `applied` is read at mounting alone. A later change of it wouldn't reach the ticks.
  const [ticked, setTicked] = useState(applied);
  // Disables the apply button, which is how `onApply` is spared an empty list. Clearing empties
  // the draft and nothing else.
  const isNone = ticked.length === 0;

  // Makes a new array each time, since React skips a state that is the same object. New ticks go
  // to the end, in the order of the clicks.
  const toggle = (month: string) =>
    setTicked(ticked.includes(month) ? ticked.filter((other) => other !== month) : [...ticked, month]);

  const apply = () => {
    // Keys like "2025-03" sort as text in the order of time: 2025-03 ticked before 2024-12 still
    // comes second. `toSorted` copies, so the state isn't changed in place.
    onApply(ticked.toSorted());
    onClose();
  };

  return (
    <Layer kind="dialog" className={styles.picker} onClose={onClose} data-role="an-months-picker">
      <LayerFrame
        title={t.anMonthsTitle}
        close={{ "aria-label": shared.alertClose }}
        className={styles.months}
        foot={
          <>
            {isNone && <p>{t.anMonthsNone}</p>}
            <button type="button" data-btn="card" onClick={() => setTicked([])} data-role="an-months-clear">
              {t.anClear}
            </button>
            <button
              type="button"
              data-btn="solid"
              disabled={isNone}
              onClick={apply}
              data-role="an-months-apply"
            >
              {t.anMonthsApply}
            </button>
          </>
        }
      >
        {choices.map(({ key, label }) => (
          <label key={key} data-an-month={key}>
            <input type="checkbox" checked={ticked.includes(key)} onChange={() => toggle(key)} />
            {label}
          </label>
        ))}
      </LayerFrame>
    </Layer>
  );
}
