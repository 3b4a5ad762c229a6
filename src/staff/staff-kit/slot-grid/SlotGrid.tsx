// The times at which a visit can begin, as a timetable: a row for each hour, a button for each quarter of an hour. The
// Tab key stops here once, and the arrow keys lead from one free time to the next.
import { type KeyboardEvent, useRef, useState } from "react";
import type { SlotHour } from "../../../data/records/bookings.ts";
import type { Marks } from "../../../kit/marks.ts";
import { SkeletonBlock } from "../../../kit/skeletons/Skeletons.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./SlotGrid.module.css";
import { freeByHour, timeAfterKey } from "./slot-rules.ts";

const COPY = {
  en: { requested: "Pending website request" },
  ar: { requested: "طلب من الموقع معلّق" },
};

type SlotGridProps = Marks & {
  hours: SlotHour[];
  /** "14:15", or empty. */
  picked: string;
  onPick: (time: string) => void;
  /** The attribute that carries a button's time. */
  quarterMark: `data-${string}`;
  /** The times of another day or length, shown until the right ones are read. None can be picked. */
  isOutdated?: boolean;
};

export function SlotGrid({ hours, picked, onPick, quarterMark, isOutdated, ...marks }: SlotGridProps) {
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
      inert={isOutdated}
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
              // Each quarter has its own column, also when the ones before it are missing.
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

const WORKING_DAY = [9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20];

/** As high as the times of most days, so that what stands below doesn't move under a finger when they come. */
export const SlotGridSkeleton = () => (
  <div className={styles.grid}>
    {WORKING_DAY.map((hour) => (
      <div key={hour} className={styles.hour}>
        <SkeletonBlock h={44} style={{ gridColumn: "1 / -1" }} />
      </div>
    ))}
  </div>
);
