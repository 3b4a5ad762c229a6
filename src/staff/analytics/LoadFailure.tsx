// Stands in place of the whole page when its figures could not be read.
import { Icon } from "../../kit/Icon.tsx";
import styles from "./LoadFailure.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

export function LoadFailure({ onRetry }: { onRetry: () => void }) {
  const t = useAnalyticsTexts();
  return (
    <section role="alert" className={styles.failure} data-role="analytics-error">
      <Icon name="warning" />
      <h2>{t.anLoadFailTitle}</h2>
      <p>{t.anLoadFailBody}</p>
      <button type="button" data-btn="solid" onClick={onRetry} data-role="analytics-retry">
        {t.anRetry}
      </button>
    </section>
  );
}
