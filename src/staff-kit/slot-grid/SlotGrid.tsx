// The starts of a day as a timetable: one row for each hour, a button for each quarter of it.
import type { SlotHour } from "../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./SlotGrid.module.css";

/** The attributes by which a screen's elements are known. */
export type Marks = { [name: `data-${string}`]: string | undefined };

type SlotGridProps = Marks & {
  hours: SlotHour[];
  /** "14:15", or empty. */
  picked: string;
  onPick: (time: string) => void;
  /** The attribute that carries a button's time. */
  quarterMark: `data-${string}`;
};

export function SlotGrid({ hours, picked, onPick, quarterMark, ...marks }: SlotGridProps) {
  const { isAr, t } = useStaff();
  const pending = isAr ? "طلب من الموقع معلّق" : "Pending website request";
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out in columns
    <div role="group" aria-label={t.time} className={styles.grid} dir="ltr" {...marks}>
      {hours.map(({ key, time, quarters }) => (
        <div key={key} className={styles.hour}>
          <span className={styles.label}>{time}</span>
          {quarters.map(({ t: start, taken, requested }) => (
            <button
              key={start}
              type="button"
              className={styles.start}
              // a quarter stands below the same one of the hour before
              style={{ gridColumn: Math.floor(Number(start.slice(3)) / 15) + 2 }}
              disabled={taken}
              aria-pressed={start === picked}
              title={requested ? pending : undefined}
              data-taken={taken ? "1" : undefined}
              data-requested={requested ? "1" : undefined}
              {...{ [quarterMark]: start }}
              onClick={() => onPick(start)}
            >
              {start}
              {requested && <span className={styles.hidden}> {pending}</span>}
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}
