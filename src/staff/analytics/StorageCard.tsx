// How much the clinic's records and files take.

import type { StorageUsage } from "../../data/records/media.ts";
import { fmtBytes } from "../../data/tables/sizes.ts";
import { Icon } from "../../kit/Icon.tsx";
import { usePhoneTier } from "../../kit/use-phone-tier.ts";
import styles from "./StorageCard.module.css";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

/**
 * Needs only the number of bytes: 2048 reads "2 KB" in English. The size is kept left to right, so
 * that number and unit don't change places on an Arabic page.
 */
export function StorageCard({ usedBytes }: Pick<StorageUsage, "usedBytes">) {
  const t = useAnalyticsTexts();
  // A phone keeps just the title and the size.
  const { isPhone } = usePhoneTier();
  return (
    <section className={styles.card} data-screen-section="storage">
      {!isPhone && <Icon name="store" />}
      <div>
        <h2>{t.anStorage}</h2>
        {!isPhone && <p>{t.anStorageSub}</p>}
      </div>
      <strong>
        <bdi dir="ltr">{fmtBytes(usedBytes)}</bdi>
      </strong>
    </section>
  );
}
