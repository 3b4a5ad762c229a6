// A field with its name above it.
import type { ComponentProps } from "react";
import styles from "./Field.module.css";

type FieldProps = Omit<ComponentProps<"input">, "onChange"> & {
  label: string;
  onChange: (text: string) => void;
  [data: `data-${string}`]: string;
};

export const Field = ({ label, onChange, ...input }: FieldProps) => (
  <label className={styles.field}>
    <span>{label}</span>
    <input
      // A number has no direction of its own, and stands where the page's texts begin.
      dir={input.inputMode ? undefined : "auto"}
      autoComplete="off"
      {...input}
      data-field=""
      onChange={(event) => onChange(event.target.value)}
    />
  </label>
);
