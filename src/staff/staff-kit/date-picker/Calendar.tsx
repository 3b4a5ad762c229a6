// The calendar of a date field: beside the field in a wide window, at the bottom of a narrow one.
// biome-ignore-all lint/a11y/useSemanticElements: the cells of this grid are buttons, which no table has
// biome-ignore-all lint/a11y/useFocusableInteractive: only its cells take the focus
import { type KeyboardEvent, type RefObject, useId, useLayoutEffect, useRef, useState } from "react";
import { weekdayShort } from "../../../data/tables/dates.ts";
import { addMonths, isDayKey, monthGrid, sameDayIn } from "../../../data/tables/day-keys.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { useMinWidth } from "../../../kit/use-min-width.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicDay } from "../../workspace/use-clinic-clock.ts";
import styles from "./Calendar.module.css";
import { dayLabel, monthLabel } from "./calendar.ts";
import { dayAfterKey } from "./day-after-key.ts";

const COPY = {
  en: { previous: "Previous month", next: "Next month", today: "Today", close: "Close" },
  ar: { previous: "الشهر السابق", next: "الشهر التالي", today: "اليوم", close: "إغلاق" },
};

/** Saturday first, in the numbers that `weekdayShort` takes. */
const WEEK = [6, 0, 1, 2, 3, 4, 5];

type CalendarProps = {
  /**
   * A text that is no day, such as an empty one, starts the calendar on today, with no cell
   * selected.
   */
  value: string;
  min?: string;
  max?: string;
  label: string;
  anchor: RefObject<HTMLElement | null>;
  /**
   * Gets only days within the bounds. The calendar doesn't close itself after a pick; that is left
   * to the caller.
   */
  onPick: (day: string) => void;
  onClose: () => void;
};

/**
 * Two states drive the grid: `month` is what it shows, `day` is the one cell with a tab stop. They
 * can differ, because focusing a cell of a neighbouring month moves `day` and leaves the grid as
 * it is. `value` is read into them on mount only, so a new start needs a new `key`.
 */
export function Calendar({ value, min, max, label, anchor, onPick, onClose }: CalendarProps) {
  const { lang, isAr } = useStaff();
  const t = COPY[lang];
  const isNarrow = !useMinWidth(521);
  const titleId = `${useId()}-title`;
  const grid = useRef<HTMLDivElement>(null);
  // The clinic's day, which can be another than the browser's.
  const today = useClinicDay();
  /** The day that the Tab key leads to. It may be outside the shown month, and outside `min` and `max`. */
  const [day, setDay] = useState(isDayKey(value) ? value : today);
  const [month, setMonth] = useState(day.slice(0, 7));
  // Day keys have a fixed width with the year first, so comparing them as text compares the dates.
  // Both bounds are included, and a missing or empty one doesn't limit anything.
  const isAllowed = (key: string) => !(min && key < min) && !(max && key > max);
  // Cells outside the bounds are only marked `aria-disabled` and still get clicks and keys, so
  // this check is what keeps them from being picked.
  const pick = (key: string) => isAllowed(key) && onPick(key);

  const hasMoved = useRef(false);
  // Runs once the new cells are in the document, so the target exists even when a key has led into
  // another month. On mount the mark is false and nothing is focused from here.
  useLayoutEffect(() => {
    if (hasMoved.current) grid.current?.querySelector<HTMLElement>(`[data-day="${day}"]`)?.focus();
    hasMoved.current = false;
  }, [day]);

  // Counts from the shown month, not from that of `day`. `day` moves along, or the tab stop could
  // stay on a day that the grid no longer has.
  const turn = (months: number) => {
    const next = addMonths(month, months);
    setMonth(next);
    setDay(sameDayIn(next, day));
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const to = dayAfterKey(event.key, day, isAr);
    const isPick = event.key === "Enter" || event.key === " ";
    // Other keys keep their default and go on to whoever listens further out.
    if (!to && !isPick) return;
    // Arrows and the space bar would scroll, and Enter would also click the focused cell,
    // reporting the day a second time.
    event.preventDefault();
    if (!to) return void pick(day);
    // Has to be set before the render that `setDay` causes, as the effect reads it then. The
    // bounds don't stop the move; they matter only to `pick`.
    hasMoved.current = true;
    setMonth(to.slice(0, 7));
    setDay(to);
  };

  // A cell that can't be picked isn't `disabled`, because it couldn't take the focus then and the
  // arrow keys would get stuck at the bounds.
  return (
    <Layer
      kind={isNarrow ? "dialog" : "popover"}
      anchor={anchor}
      onClose={onClose}
      className={styles.calendar}
      aria-label={label}
      dir={isAr ? "rtl" : "ltr"}
      data-date-picker-sheet=""
    >
      <header className={styles.header}>
        <button type="button" aria-label={t.previous} onClick={() => turn(-1)} data-date-picker-prev="">
          <Icon name="back" size={22} />
        </button>
        <h2 id={titleId} aria-live="polite">
          {monthLabel(month, lang)}
        </h2>
        <button type="button" aria-label={t.next} onClick={() => turn(1)} data-date-picker-next="">
          <Icon name="onward" size={22} />
        </button>
      </header>
      <div ref={grid} role="grid" tabIndex={-1} aria-labelledby={titleId} onKeyDown={onKeyDown}>
        <div role="row" className={styles.weekdays}>
          {WEEK.map((index) => (
            <span key={index} role="columnheader">
              {weekdayShort(lang, index)}
            </span>
          ))}
        </div>
        {monthGrid(month).map((week) => (
          <div key={week[0]} role="row" className={styles.week}>
            {week.map((key) => (
              <button
                key={key}
                type="button"
                role="gridcell"
                tabIndex={key === day ? 0 : -1}
                aria-selected={key === value}
                aria-disabled={!isAllowed(key) || undefined}
                aria-label={dayLabel(key, lang)}
                onClick={() => pick(key)}
                onFocus={() => setDay(key)}
                data-day={key}
                data-in-month={key.startsWith(month) || undefined}
                data-selected={key === value || undefined}
                data-today={key === today || undefined}
                data-first-focus={key === day || undefined}
              >
                {Number(key.slice(8))}
              </button>
            ))}
          </div>
        ))}
      </div>
      <footer className={styles.footer}>
        <button
          type="button"
          data-btn="back"
          disabled={!isAllowed(today)}
          onClick={() => pick(today)}
          data-date-picker-today=""
        >
          {t.today}
        </button>
        <button type="button" data-btn="back" onClick={onClose} data-date-picker-close="">
          {t.close}
        </button>
      </footer>
    </Layer>
  );
}
