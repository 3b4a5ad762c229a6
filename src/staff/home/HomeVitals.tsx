// The screen on which clinicians start: the bookings around today, and what needs attention.
import { fmtBytes } from "../../data/tables/sizes.ts";
import { restMovedRows } from "../../kit/moved-rows.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { Greeting } from "./Greeting.tsx";
import { HomeDay } from "./HomeDay.tsx";
import { HomeSkeleton } from "./HomeSkeleton.tsx";
import styles from "./HomeVitals.module.css";
import { useHomeBookings } from "./use-home-bookings.ts";
import { useStorageUsage } from "./use-storage-usage.ts";

/**
 * Draws nothing of the day until `loaded` is true. After that the greeting and the day stay on the
 * screen even when `loadError` is set, with the notice above them.
 */
export function HomeVitals() {
  const { t } = useStaff();
  // Splits off the two fields used here. The rest goes whole to HomeDay, and the notice's button
  // calls the same `retry`.
  const { loaded, loadError, ...day } = useHomeBookings();
  const storage = useStorageUsage();

  // This return must stay below the hooks, which React needs in the same order on each render. It
  // also means that a `loadError` shows only once `loaded` is true.
  if (!loaded) return <HomeSkeleton />;
  return (
    <section ref={restMovedRows} className={styles.screen}>
      {loadError && (
        <div role="status" className={styles.error} data-role="home-load-error">
          <p>{t.staffLoadFailed}</p>
          <button type="button" data-btn="danger" data-role="home-load-retry" onClick={day.retry}>
            {t.staffRetry}
          </button>
        </div>
      )}
      <div className={styles.head} data-screen-section="headrow">
        <Greeting data-screen-section="greeting" />
        <div className={styles.storage}>
          {storage && (
            <p data-role="home-storage-strip">
              {t.arStorageWord} <bdi dir="ltr">{fmtBytes(storage.usedBytes)}</bdi>
            </p>
          )}
        </div>
      </div>
      <HomeDay {...day} />
    </section>
  );
}
