// The day that a view of the clinic's day shows, and the ways to another one.
import type { ReactNode } from "react";
import type { DayKey } from "../../data/records/session.ts";
import { addDays } from "../../data/tables/day-keys.ts";
import { Icon, type IconName } from "../../kit/Icon.tsx";
import { StaffDatePicker } from "../staff-kit/date-picker/StaffDatePicker.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { useToday } from "../workspace/use-chosen-day.ts";
import styles from "./DayBar.module.css";

const COPY = {
  en: { previous: "Previous day", next: "Next day", day: "Day", today: "Today" },
  ar: { previous: "اليوم السابق", next: "اليوم التالي", day: "التاريخ", today: "اليوم" },
};

type DayBarProps = {
  day: DayKey;
  onDay: (day: DayKey) => void;
  /** Begins the attributes of its buttons: "data-ops-day" makes "data-ops-day-next". */
  mark: `data-${string}`;
  /** The date field's attribute, if it isn't `mark` itself. */
  fieldMark?: `data-${string}`;
  /** What else can be done on this day. */
  children?: ReactNode;
};

export function DayBar({ day, onDay, mark, fieldMark = mark, children }: DayBarProps) {
  const { lang } = useStaff();
  const copy = COPY[lang];
  const today = useToday();
  const step = (name: "previous" | "next", sign: IconName, days: number) => (
    <button
      type="button"
      className={styles.step}
      aria-label={copy[name]}
      onClick={() => onDay(addDays(day, days))}
      {...{ [`${mark}-${name === "next" ? "next" : "prev"}`]: "" }}
    >
      <Icon name={sign} size={22} />
    </button>
  );
  return (
    <div className={styles.bar}>
      <div className={styles.day}>
        {step("previous", "back", -1)}
        <StaffDatePicker
          aria-label={copy.day}
          value={day}
          onChange={(next) => next && onDay(next)}
          style={{ width: "100%" }}
          dataAttrs={{ [fieldMark]: "" }}
        />
        {step("next", "onward", 1)}
      </div>
      {day !== today && (
        <button
          type="button"
          className={styles.today}
          onClick={() => onDay(today)}
          {...{ [`${mark}-today`]: "" }}
        >
          {copy.today}
        </button>
      )}
      {children}
    </div>
  );
}
