// A labelled list to choose from, such as the length of a visit.
import { type ReactNode, useId } from "react";
import type { Choice } from "../../../data/tables/booking-slots.ts";
import type { Marks } from "../../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./ChoiceField.module.css";

/**
 * Ties a label to a native list by a generated id and hands the chosen value on as a string, so
 * callers with numbers convert it back. The options come in as children, which `optionsOf` can
 * build from plain choices.
 */
type ChoiceFieldProps = Marks & {
  label: string;
  isOptional?: boolean;
  value: string | number;
  onChange: (value: string) => void;
  children: ReactNode;
  "aria-describedby"?: string;
  /** Under the list. */
  below?: ReactNode;
};

export function ChoiceField({ label, isOptional, onChange, below, ...select }: ChoiceFieldProps) {
  const { t } = useStaff();
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>
        {label}
        {isOptional && <span> · {t.optional}</span>}
      </label>
      <select {...select} id={id} data-field="" onChange={(event) => onChange(event.target.value)} />
      {below}
    </div>
  );
}

/**
 * `v` is both key and value, so it must be unique within one list.
 */
export const optionsOf = (choices: Choice[]) =>
  choices.map(({ v, label }) => (
    <option key={v} value={v}>
      {label}
    </option>
  ));
