// One day of the calendar: its number, and how many bookings it has.
// biome-ignore-all lint/a11y/useSemanticElements: the cells of the calendar's grid are buttons, which no table has
import { memo } from "react";
import type { DayKey } from "../../../data/records/session.ts";
import { dayLabel } from "../../staff-kit/board/days.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./CalendarDay.module.css";

const COPY = { en: "bookings not known", ar: "الحجوزات غير معروفة" };

type CalendarDayProps = {
  day: DayKey;
  /** Of its bookings. A day that isn't known looks neither free nor busy: "coming" while it is being read. */
  count: number | "coming" | "unknown";
  hasArrived: boolean;
  isSelected: boolean;
  isToday: boolean;
  /** It belongs to the month before or after. */
  isOutside: boolean;
  isTabStop: boolean;
  onPick: (day: DayKey) => void;
};

/** Memoized: when a booking changes, at most its day is drawn again. */
export const CalendarDay = memo(function CalendarDay(props: CalendarDayProps) {
  const { day, count, hasArrived, isSelected, isToday, isOutside, isTabStop, onPick } = props;
  const { lang, isAr, t } = useStaff();
  const label = dayLabel(day, isAr);
  const isBusy = typeof count === "number" && count > 0;
  const said = { coming: t.skLoading, unknown: COPY[lang] };
  const told = typeof count === "string" ? said[count] : isBusy && t.homeDayTotal(count);
  return (
    <button
      type="button"
      role="gridcell"
      className={styles.day}
      tabIndex={isTabStop ? 0 : -1}
      aria-selected={isSelected}
      aria-current={isToday ? "date" : undefined}
      aria-label={told ? `${label} · ${told}` : label}
      onClick={() => onPick(day)}
      data-role="res-day-cell"
      data-day-key={day}
      data-day-selected={isSelected ? "1" : undefined}
      data-outside={isOutside || undefined}
      data-busy={isBusy || undefined}
      data-unknown={typeof count === "string" ? count : undefined}
    >
      <span>{Number(day.slice(8))}</span>
      {isBusy && (
        <span className={styles.count} data-arrivals={hasArrived || undefined}>
          {count}
        </span>
      )}
      {typeof count === "string" && (
        <span className={styles.unknown}>{count === "unknown" && t.unknownMark}</span>
      )}
    </button>
  );
});
