// Stands on a paper in place of what belongs there: it is still being read, or can't be.
import type { ReactNode } from "react";
import { useStaff } from "../../../workspace/staff-context.tsx";
import styles from "./PaperMessage.module.css";

type PaperMessageProps = {
  /** For what can be tried again. */
  onRetry?: () => void;
  children: ReactNode;
  [mark: `data-${string}`]: unknown;
};

export function PaperMessage({ onRetry, children, ...marks }: PaperMessageProps) {
  const { t } = useStaff();
  return (
    <div className={styles.message} role={onRetry ? "alert" : "status"} data-print-hide="" {...marks}>
      <p>{children}</p>
      {onRetry && (
        <button type="button" data-btn="solid" onClick={onRetry}>
          {t.staffRetry}
        </button>
      )}
    </div>
  );
}
