import styles from "./screens.module.css";

const COPY = {
  en: {
    offline:
      "You are offline — this is data saved on this device, and anything you write waits in the sync queue.",
    back: "Back online — refresh to load the latest.",
    refresh: "Refresh",
  },
  ar: {
    offline: "أنت غير متصل — هذه بيانات محفوظة على هذا الجهاز، وما تكتبه ينتظر في طابور المزامنة.",
    back: "عاد الاتصال — حدّث الصفحة لعرض أحدث البيانات.",
    refresh: "تحديث",
  },
};

/** `back`: the screen was opened without a network, and now there is one again. */
type OfflineBannerProps = { isAr: boolean; back: boolean; onReload: () => void };

export function OfflineBanner({ isAr, back, onReload }: OfflineBannerProps) {
  const t = COPY[isAr ? "ar" : "en"];
  return (
    <div role="status" className={styles.banner} data-offline-banner={back ? "back" : "1"}>
      <span className={styles.dot} aria-hidden="true" />
      <span className={styles.bannerText}>{back ? t.back : t.offline}</span>
      {back && (
        <button type="button" data-btn="card" onClick={onReload}>
          {t.refresh}
        </button>
      )}
    </div>
  );
}
