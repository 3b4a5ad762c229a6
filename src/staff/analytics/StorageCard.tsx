// How much the clinic's records and files take.
import type { StorageUsage } from "../../data/records/media.ts";
import { fmtBytes } from "../../data/tables/sizes.ts";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import styles from "./StorageCard.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

export function StorageCard({ usedBytes }: Pick<StorageUsage, "usedBytes">) {
  const t = useAnalyticsTexts();
  const { isPhone } = usePhoneTier();
  return (
    <section className={styles.card} data-screen-section="storage">
      {!isPhone && (
        <svg viewBox="0 0 24 24" aria-hidden="true">
          <path d="M4 6c0-1.7 3.6-3 8-3s8 1.3 8 3-3.6 3-8 3-8-1.3-8-3ZM4 6v12c0 1.7 3.6 3 8 3s8-1.3 8-3V6M4 12c0 1.7 3.6 3 8 3s8-1.3 8-3" />
        </svg>
      )}
      <div>
        <h3>{t.anStorage}</h3>
        {!isPhone && <p>{t.anStorageSub}</p>}
      </div>
      <strong>
        <bdi dir="ltr">{fmtBytes(usedBytes)}</bdi>
      </strong>
    </section>
  );
}
