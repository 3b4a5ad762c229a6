// Three weeks or a month, with the number of bookings on each day. The days are the clinic's, wherever the device is. The
// Tab key leads to one day, the arrow keys from there to the others.
// biome-ignore-all lint/a11y/useSemanticElements: the cells of this grid are buttons, which no table has
// biome-ignore-all lint/a11y/useFocusableInteractive: only its cells take the focus
import { type KeyboardEvent, useId, useLayoutEffect, useRef, useState } from "react";
import type { DayKey } from "../../../data/records/session.ts";
import { addDays, addMonths, monthGrid, monthsBetween, weekStart } from "../../../data/tables/day-keys.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { DAY_ABBR_AR, DAY_ABBR_EN } from "../../staff-kit/board/days.ts";
import { monthLabel } from "../../staff-kit/date-picker/calendar.ts";
import { dayAfterKey } from "../../staff-kit/date-picker/day-after-key.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { DayCount } from "../book-lists.ts";
import type { CalendarView } from "../use-book.ts";
import styles from "./BookingCalendar.module.css";
import { CalendarDay } from "./CalendarDay.tsx";

const COPY = {
  en: {
    previous: "Previous month",
    next: "Next month",
    unknown: "The bookings of the days with “?” aren’t known.",
  },
  ar: {
    previous: "الشهر السابق",
    next: "الشهر التالي",
    unknown: "حجوزات الأيام التي عليها «؟» غير معروفة.",
  },
};

type BookingCalendarProps = {
  view: CalendarView;
  /** 0 is this month. */
  monthOffset: number;
  onMonth: (offset: number) => void;
  counts: Map<DayKey, DayCount>;
  /** Whether the day's count is known. */
  isKnown: (day: DayKey) => boolean;
  /** The bookings of other days are on their way. */
  isLoading: boolean;
  onRetry: () => void;
  /** The chosen day. */
  day: DayKey;
  /**
   * Both views hang on it: the three weeks begin with its week, and `monthOffset` counts from its
   * month.
   */
  today: DayKey;
  onDay: (day: DayKey) => void;
};

/**
 * The chosen day, the month and the counts belong to the parent. Kept here is only where the arrow
 * keys have led, which chooses nothing until the cell is pressed.
 */
export function BookingCalendar(props: BookingCalendarProps) {
  const { view, monthOffset, onMonth, counts, isKnown, isLoading, day, today, onDay } = props;
  const { lang, isAr, t } = useStaff();
  const titleId = useId();
  const grid = useRef<HTMLDivElement>(null);
  const isMonth = view === "month";
  // Cuts the key down to its month: 2026-03-08 with an offset of 1 gives 2026-04.
  const month = addMonths(today.slice(0, 7), monthOffset);
  const weeks = isMonth ? monthGrid(month) : threeWeeks(today);

  // A 0 is shown only for a day whose count is known. Any other day is "coming" while the bookings
  // load and "unknown" afterwards, so a failed load can't pass for an empty day.
  const countOf = (key: DayKey) =>
    isKnown(key) ? (counts.get(key)?.count ?? 0) : isLoading ? "coming" : "unknown";
  const isPartUnknown = !isLoading && !weeks.flat().every(isKnown);

  /** Where the arrow keys have led since `from` was chosen. */
  const [reached, setReached] = useState({ from: day, to: day });
  const isShown = (key: DayKey) => weeks.some((week) => week.includes(key));
  // In order of preference. Where the arrow keys have led counts only as long as the chosen day is
  // the one they started from, so choosing another day drops it without a reset.
  const wanted = [reached.from === day ? reached.to : day, day, today];
  // With the 8th of March both chosen and today, April's grid, which begins on 28 March, shows
  // neither. The tab stop is then 2026-04-01, so the grid can still be reached by Tab.
  const tabStop = wanted.find(isShown) ?? `${month}-01`;

  // Tells a move by key from other reasons for a new tab stop, such as the month buttons, which
  // must not pull the focus into the grid. A ref, because setting it needs no render.
  const hasMoved = useRef(false);
  // The cell may belong to a month that the same key press brought in, so it is looked up once
  // that month is in the document. The flag is cleared each time, so one key press moves the focus
  // once.
  useLayoutEffect(() => {
    if (hasMoved.current) grid.current?.querySelector<HTMLElement>(`[data-day-key="${tabStop}"]`)?.focus();
    hasMoved.current = false;
  }, [tabStop]);

  // Sits on the grid and gets the keys of all cells as they bubble. It reckons from the tab stop,
  // not from the cell that sent the event.
  const onKeyDown = (event: KeyboardEvent) => {
    // Arabic swaps left and right. A key that leads nowhere, such as Enter, is left to the button.
    const to = dayAfterKey(event.key, tabStop, isAr);
    if (!to) return;
    event.preventDefault();
    // The three weeks have no next page, so the keys stop at their edge: down from 27 March would
    // be 3 April. The default is prevented before this, so the page doesn't scroll there either.
    if (!isMonth && !isShown(to)) return;
    hasMoved.current = true;
    setReached({ from: day, to });
    // From March, 2026-04-16 is one month on, so the offset goes from 0 to 1. This holds also for
    // a day of April that March's grid already shows at its end.
    if (isMonth && !to.startsWith(month)) onMonth(monthOffset + monthsBetween(month, to));
  };

  // In the month view the heading names the section, as `aria-labelledby` outranks `aria-label`.
  // The three weeks have no heading and use the label.
  return (
    <section className={styles.card} aria-labelledby={isMonth ? titleId : undefined} aria-label={t.threeWeek}>
      {isMonth && (
        <header className={styles.head}>
          <button type="button" aria-label={COPY[lang].previous} onClick={() => onMonth(monthOffset - 1)}>
            <Icon name="back" size={22} />
          </button>
          <h2 id={titleId} aria-live="polite">
            {monthLabel(month, lang)}
          </h2>
          <button
            type="button"
            aria-label={COPY[lang].next}
            onClick={() => onMonth(monthOffset + 1)}
            data-res-month-next=""
          >
            <Icon name="onward" size={22} />
          </button>
        </header>
      )}
      <div ref={grid} role="grid" tabIndex={-1} aria-label={t.reservations} onKeyDown={onKeyDown}>
        <div role="row" className={styles.weekdays} data-res-daygrid="">
          {(isAr ? DAY_ABBR_AR : DAY_ABBR_EN).map((weekday) => (
            <span key={weekday} role="columnheader">
              {weekday}
            </span>
          ))}
        </div>
        <div role="rowgroup" className={styles.days} data-res-daygrid="">
          {weeks.map((week) => (
            <div key={week[0]} role="row" className={styles.week}>
              {week.map((key) => (
                <CalendarDay
                  key={key}
                  day={key}
                  count={countOf(key)}
                  hasArrived={counts.get(key)?.hasArrived ?? false}
                  isSelected={key === day}
                  isToday={key === today}
                  isOutside={isMonth && !key.startsWith(month)}
                  isTabStop={key === tabStop}
                  onPick={onDay}
                />
              ))}
            </div>
          ))}
        </div>
      </div>
      {isPartUnknown && (
        <div role="status" className={styles.unknown} data-res-days-unknown="">
          <span>{COPY[lang].unknown}</span>
          {/* Otherwise the day's list has the button. */}
          {isKnown(day) && (
            <button type="button" data-btn="back" onClick={props.onRetry}>
              {t.staffRetry}
            </button>
          )}
        </div>
      )}
    </section>
  );
}

/** This week and the next two. */
function threeWeeks(today: DayKey): DayKey[][] {
  // For Sunday, 8 March 2026, this is Saturday the 7th. The rows then begin on the 7th, 14th and
  // 21st, and the last day is the 27th.
  const start = weekStart(today);
  return [0, 7, 14].map((first) => Array.from({ length: 7 }, (_, place) => addDays(start, first + place)));
}
