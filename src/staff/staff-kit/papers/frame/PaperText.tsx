// A text on a paper that can be edited where it stands. Under the field lies the same text: it gives the field its height,
// and is what gets printed, because a field can't go on on the next page. A blank one takes no place on paper.
import type { CSSProperties } from "react";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PaperText.module.css";

type PaperTextProps = {
  value: string;
  onChange: (value: string) => void;
  placeholder?: string;
  /** For screen readers; otherwise the placeholder. */
  label?: string;
  className?: string;
  style?: CSSProperties;
  [mark: `data-${string}`]: unknown;
};

export function PaperText({
  value,
  onChange,
  placeholder = "",
  label,
  className = "",
  style,
  ...marks
}: PaperTextProps) {
  const { isAr } = useStaff();
  const dir = value ? "auto" : isAr ? "rtl" : "ltr";
  return (
    <div
      className={`${styles.text} ${className}`}
      style={style}
      data-print-hide={value.trim() ? undefined : ""}
      {...marks}
    >
      <div className={styles.shown} dir={dir} aria-hidden="true">
        {value || placeholder}
        {/* otherwise a line break at the end has no height */}
        {value.endsWith("\n") && " "}
      </div>
      <textarea
        rows={1}
        dir={dir}
        placeholder={placeholder}
        aria-label={label ?? placeholder}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </div>
  );
}
