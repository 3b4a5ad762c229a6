// The staff screens' date field: a button that shows the chosen day and opens a calendar. Its caller holds the value.

import { type CSSProperties, useRef, useState } from "react";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Calendar } from "./Calendar.tsx";
import { dayLabel } from "./calendar.ts";
import styles from "./StaffDatePicker.module.css";

const COPY = {
  en: { label: "Date", pick: "Pick a date", clear: "Clear date" },
  ar: { label: "التاريخ", pick: "اختر تاريخًا", clear: "مسح التاريخ" },
};

export type StaffDatePickerProps = {
  /** A day ("2025-03-09"), or an empty text. */
  value: string;
  onChange: (day: string) => void;
  disabled?: boolean;
  /** The first and the last day that may be chosen. */
  min?: string;
  max?: string;
  /** The style of the button. Its width is that of the whole field. */
  style?: CSSProperties;
  placeholder?: string;
  allowClear?: boolean;
  /** Attributes by which a screen finds this field. */
  dataAttrs?: Record<`data-${string}`, string>;
  "aria-label"?: string;
  id?: string;
  "data-testid"?: string;
};

export function StaffDatePicker(props: StaffDatePickerProps) {
  const { value, onChange, disabled = false, min, max, style, allowClear = false, dataAttrs, id } = props;
  const { lang } = useStaff();
  const t = COPY[lang];
  const { placeholder = t.pick, "aria-label": label = t.label, "data-testid": testId } = props;
  const trigger = useRef<HTMLButtonElement>(null);
  /** 0 while the calendar is closed. Every press counts up and opens the calendar anew. */
  const [opening, setOpening] = useState(0);
  const close = () => setOpening(0);
  const day = value && dayLabel(value, lang);

  return (
    <div className={styles.field} style={{ width: style?.width }} data-date-picker-wrap="">
      <button
        ref={trigger}
        type="button"
        className={styles.trigger}
        data-field=""
        style={{ ...style, width: undefined }}
        aria-haspopup="dialog"
        aria-expanded={opening > 0}
        aria-label={day ? `${label}: ${day}` : label}
        aria-disabled={disabled || undefined}
        onClick={() => disabled || setOpening(opening + 1)}
        id={id}
        data-testid={testId}
        data-clearable={allowClear || undefined}
        data-date-picker=""
        {...dataAttrs}
      >
        <Icon name="calendar" />
        <span data-date-picker-text="" data-empty={!value || undefined}>
          {day || placeholder}
        </span>
      </button>
      {allowClear && value && !disabled && (
        <button
          type="button"
          className={styles.clear}
          aria-label={t.clear}
          onClick={() => onChange("")}
          data-date-picker-clear=""
        >
          <Icon name="cross" />
        </button>
      )}
      {opening > 0 && (
        <Calendar
          key={opening}
          value={value}
          min={min}
          max={max}
          label={label}
          anchor={trigger}
          onClose={close}
          onPick={(day) => {
            onChange(day);
            close();
          }}
        />
      )}
    </div>
  );
}
