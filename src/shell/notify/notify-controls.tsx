// The controls of the card for this device's alerts.
import { useId } from "react";
import { NOTIFY_DETAIL_LEVELS, type NotifyDetailLevel } from "../../data/tables/notify-detail.ts";
import styles from "./NotifyCards.module.css";

/**
 * The row keeps no state of its own: `on` comes from the parent.
 */
type ToggleProps = {
  id: string;
  on: boolean;
  onChange: (on: boolean) => void;
  label: string;
  hint: string;
  disabled?: boolean;
};

/**
 * A press only reports the opposite of `on`. The switch moves when the parent passes the new value
 * back, so a change that the parent refuses never shows.
 */
export function NotifyToggleRow({ id, on, onChange, label, hint, disabled }: ToggleProps) {
  const hintId = useId();
  return (
    <div className={styles.toggle}>
      <div>
        <p className={styles.name}>{label}</p>
        <p id={hintId}>{hint}</p>
      </div>
      <button
        type="button"
        role="switch"
        aria-checked={on}
        aria-label={label}
        aria-describedby={hintId}
        data-notify-toggle={id}
        data-notify-on={on ? "1" : "0"}
        disabled={disabled}
        onClick={() => onChange(!on)}
      >
        <span className={styles.track} />
      </button>
    </div>
  );
}

/**
 * `value` is the one level shown as chosen, and `labels` needs a text for every level.
 */
type DetailProps = {
  value: NotifyDetailLevel;
  onChange: (level: NotifyDetailLevel) => void;
  labels: Record<NotifyDetailLevel, string>;
  /** Id of the heading. */
  labelledBy: string;
  /**
   * While true, a choice is dropped, not queued.
   */
  busy: boolean;
};

/**
 * Each radio's state is derived from `value`, so the picker falls back by itself when the parent
 * restores an earlier level.
 */
export function NotifyDetailPicker({ value, onChange, labels, labelledBy, busy }: DetailProps) {
  // Radios with the same name form one group. A generated name keeps two pickers on a page from
  // clearing each other's choice.
  const name = useId();
  return (
    <div
      className={styles.levels}
      role="radiogroup"
      aria-labelledby={labelledBy}
      aria-busy={busy}
      data-notify-detail={value}
    >
      {NOTIFY_DETAIL_LEVELS.map((level) => (
        <label key={level}>
          <input
            className="drawn-radio"
            type="radio"
            name={name}
            checked={level === value}
            // A disabled input would lose the focus, and keyboard users their place.
            aria-disabled={busy}
            onChange={() => !busy && onChange(level)}
            data-notify-detail-option={level}
            data-notify-detail-on={level === value ? "1" : "0"}
          />
          <span className={styles.level}>{labels[level]}</span>
        </label>
      ))}
    </div>
  );
}
