// The month of a filter. Where the browser has no picker for months, it would show a bare field for text, so month and year
// are chosen from lists there.
import { useState } from "react";
import { todayKeyInTz } from "../../../data/tables/clinic-days.ts";
import { formatsIn } from "../../../data/tables/date-formats.ts";
import { noonOf } from "../../../data/tables/day-keys.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import styles from "./MonthField.module.css";

/**
 * One formatter for each language, made once for the module and picked by the staff member's
 * language.
 */
const NAMES = formatsIn({ month: "long" });
/**
 * "01" to "12". The zero in front is needed, because the options are compared with the part of the
 * value after the dash.
 */
const MONTHS = Array.from({ length: 12 }, (_, place) => String(place + 1).padStart(2, "0"));
/**
 * Counts the current year too: in 2026 the list ends with 1997.
 */
const YEAR_COUNT = 30;

/**
 * A browser that doesn't know a type of input reads it back as "text", so the type is set and then
 * read.
 */
function hasMonthPicker(): boolean {
  const field = document.createElement("input");
  field.type = "month";
  return field.type === "month";
}

type MonthFieldProps = {
  /** "2025-03", empty, or "2025-" while only the year is chosen. */
  value: string;
  onChange: (value: string) => void;
};

export function MonthField({ value, onChange }: MonthFieldProps) {
  const { t, lang } = useStaff();
  const zone = useClinicZone();
  // Worked out once, when the field appears. The year is the clinic's, which around New Year may
  // differ from the device's.
  const [years] = useState(() => {
    const thisYear = Number(todayKeyInTz(zone).slice(0, 4));
    return Array.from({ length: YEAR_COUNT }, (_, ago) => String(thisYear - ago));
  });

  // The hooks stand above this return, so both kinds of field call the same ones in the same
  // order.
  if (hasMonthPicker()) {
    return (
      <input
        type="month"
        className={styles.picker}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        aria-label={t.dateFilterMonth}
        data-field=""
        data-date-input=""
      />
    );
  }

  // An empty value falls back to the newest year, so choosing only February in 2026 gives
  // "2026-02".
  const year = value.slice(0, 4) || years[0];
  // Empty for "" and for "2025-", which selects the option without a month. Changing the year then
  // keeps the value unfinished, as in "2024-".
  const month = value.slice(5);
  return (
    <span className={styles.lists}>
      <select
        value={month}
        onChange={({ target }) => onChange(`${year}-${target.value}`)}
        aria-label={t.dateFilterMonth}
        data-field=""
        data-date-input=""
      >
        <option value="">{t.dateFilterMonth}</option>
        {MONTHS.map((one) => (
          <option key={one} value={one}>
            {NAMES[lang].format(noonOf(`${year}-${one}-01`))}
          </option>
        ))}
      </select>
      <select
        value={year}
        onChange={({ target }) => onChange(`${target.value}-${month}`)}
        aria-label={t.dateFilterYear}
        data-field=""
      >
        {years.map((one) => (
          <option key={one}>{one}</option>
        ))}
      </select>
    </span>
  );
}
