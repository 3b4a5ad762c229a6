// Stands in place of the whole page when its figures could not be read.
import styles from "./LoadFailure.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

export function LoadFailure({ onRetry }: { onRetry: () => void }) {
  const t = useAnalyticsTexts();
  return (
    <section role="alert" className={styles.failure} data-role="analytics-error">
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M12 4 2.8 19.5h18.4ZM12 10v4.5M12 17h.01" />
      </svg>
      <h2>{t.anLoadFailTitle}</h2>
      <p>{t.anLoadFailBody}</p>
      <button type="button" data-btn="solid" onClick={onRetry} data-role="analytics-retry">
        {t.anRetry}
      </button>
    </section>
  );
}
