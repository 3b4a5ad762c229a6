// Filters patients by the day, month or year of their registration.
import { useLayoutEffect, useRef } from "react";
import { phoneDigits } from "../../../data/tables/phones.ts";
import { StaffDatePicker } from "../../staff-kit/date-picker/StaffDatePicker.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { DATE_GRANULARITIES } from "../list-cache.ts";
import { ChipButton } from "./ChipButton.tsx";
import { ChipLine } from "./ChipLine.tsx";
import styles from "./DateFilter.module.css";
import type { ChangeChoices, ListChoices } from "./filter-choices.ts";
import { MonthField } from "./MonthField.tsx";

/**
 * isWithoutDates only adds the alert below the chips. The chosen kind and value stay as they are,
 * so the person still sees which dates were refused.
 */
type DateFilterProps = { choices: ListChoices; onChange: ChangeChoices; isWithoutDates: boolean };

/**
 * Pressing the pressed chip sends null and so removes the field. Each press also empties the
 * value, because the three kinds write it differently: a month is "2025-03", a year is "2024", and
 * neither would fit the field of the other.
 */
export function DateFilter({ choices, onChange, isWithoutDates }: DateFilterProps) {
  const { t, isAr } = useStaff();
  const { granularity, dateValue } = choices;
  const line = useRef<HTMLDivElement>(null);
  // On a phone there may be no room for the field beside the chips. Then the line scrolls to it.
  useLayoutEffect(() => {
    // The browser stops at the end of the line, so 1000 only has to be more than the line can
    // scroll. In a line that runs from right to left the offsets are negative, hence -1000 for
    // Arabic.
    if (granularity) line.current?.scrollTo({ left: isAr ? -1000 : 1000 });
  }, [granularity, isAr]);

  // Keyed by the entries of DATE_GRANULARITIES. A new kind needs a label here and a field of its
  // own below.
  const labels = { day: t.dateFilterDay, month: t.dateFilterMonth, year: t.dateFilterYear };
  // Sends the value alone, so the kind stays chosen while somebody types. The year field first
  // passes its text through phoneDigits and cuts it to four characters: "٢٠٢٤" arrives as "2024".
  const setValue = (value: string) => onChange({ dateValue: value });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset has a look of its own
    <div
      className={styles.dates}
      role="group"
      aria-label={t.dateFilterLabel}
      data-role="profiles-date-filter"
    >
      <ChipLine ref={line}>
        <span className={styles.kinds}>
          {DATE_GRANULARITIES.map((one) => (
            <ChipButton
              key={one}
              isPressed={granularity === one}
              onClick={() => onChange({ granularity: granularity === one ? null : one, dateValue: "" })}
              data-date-gran={one}
            >
              {labels[one]}
            </ChipButton>
          ))}
        </span>
        {granularity === "day" && (
          <StaffDatePicker
            value={dateValue}
            onChange={setValue}
            allowClear
            aria-label={labels.day}
            dataAttrs={{ "data-date-input": "" }}
          />
        )}
        {granularity === "month" && <MonthField value={dateValue} onChange={setValue} />}
        {granularity === "year" && (
          <input
            className={styles.year}
            inputMode="numeric"
            autoComplete="off"
            dir="ltr"
            value={dateValue}
            onChange={(event) => setValue(phoneDigits(event.target.value).slice(0, 4))}
            placeholder={String(new Date().getFullYear())}
            aria-label={labels.year}
            data-field=""
            data-date-input=""
          />
        )}
      </ChipLine>
      {isWithoutDates && (
        <p className={styles.refused} role="alert" data-role="profiles-filter-error">
          {t.dateFilterError}
        </p>
      )}
    </div>
  );
}
