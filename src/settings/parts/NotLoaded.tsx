// Stands in place of what could not be read, so that nobody takes it for empty.
import type { Marks } from "../../kit/marks.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./notes.module.css";

type NotLoadedProps = Marks & {
  text: string;
  /** The word on the button; "Try again" when left out. */
  retry?: string;
  onRetry: () => void;
};

export function NotLoaded({ text, retry, onRetry, ...marks }: NotLoadedProps) {
  const { t } = useStaff();
  return (
    <div className={styles.notLoaded} role="alert" {...marks}>
      {text}
      <button type="button" data-btn="back" onClick={onRetry}>
        {retry ?? t.staffRetry}
      </button>
    </div>
  );
}
