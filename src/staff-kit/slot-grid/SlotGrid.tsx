// The starts of a day as a timetable: one row for each hour, a button for each quarter of it. For the Tab key it is one
// stop; the arrow keys lead from one free time to the next.
import { type KeyboardEvent, useRef, useState } from "react";
import type { SlotHour } from "../../data/records/bookings.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./SlotGrid.module.css";
import { freeByHour, timeAfterKey } from "./slot-rules.ts";

const COPY = {
  en: { requested: "Pending website request" },
  ar: { requested: "طلب من الموقع معلّق" },
};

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
  const { lang, t } = useStaff();
  const copy = COPY[lang];
  const grid = useRef<HTMLDivElement>(null);
  const [reached, setReached] = useState("");
  const free = freeByHour(hours);
  const tabStop = [reached, picked].find((time) => free.flat().includes(time)) ?? free[0]?.[0];

  function onKeyDown(event: KeyboardEvent): void {
    const isShortcut = event.altKey || event.ctrlKey || event.metaKey;
    const time = !isShortcut && tabStop && timeAfterKey(free, tabStop, event.key);
    if (!time) return;
    event.preventDefault();
    grid.current?.querySelector<HTMLElement>(`[${quarterMark}="${time}"]`)?.focus();
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset cannot be laid out in columns
    <div
      ref={grid}
      role="group"
      aria-label={t.time}
      className={styles.grid}
      dir="ltr"
      onKeyDown={onKeyDown}
      {...marks}
    >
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
              tabIndex={start === tabStop ? 0 : -1}
              aria-pressed={start === picked}
              title={requested ? copy.requested : undefined}
              data-taken={taken ? "1" : undefined}
              data-requested={requested ? "1" : undefined}
              {...{ [quarterMark]: start }}
              onFocus={() => setReached(start)}
              onClick={() => onPick(start)}
            >
              {start}
              {requested && <span className={styles.hidden}> {copy.requested}</span>}
            </button>
          ))}
        </div>
      ))}
    </div>
  );
}
