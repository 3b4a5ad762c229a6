// A field for a longer text, with its name above it. It grows with the text.
import { type ComponentProps, useId } from "react";
import { AutoGrowTextarea } from "../AutoGrowTextarea.tsx";
import styles from "./Field.module.css";

type AreaFieldProps = Omit<ComponentProps<typeof AutoGrowTextarea>, "onChange" | "rows" | "minRows"> & {
  label: string;
  onChange: (text: string) => void;
  /** It is at least so high. */
  rows?: number;
  [data: `data-${string}`]: string | undefined;
};

export function AreaField({ label, onChange, rows = 3, ...area }: AreaFieldProps) {
  const id = useId();
  return (
    <div className={styles.field}>
      <label htmlFor={id}>{label}</label>
      <AutoGrowTextarea
        id={id}
        dir="auto"
        {...area}
        minRows={rows}
        data-field=""
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}
