// Above every screen while there is no network: what can be done now, and what can't.
import { useSyncStatus } from "../reads/use-sync-status.ts";
import styles from "./screens.module.css";

const COPY = {
  en: {
    offline: "Offline: showing this device’s data.",
    waits: "Kept here and sent later: new patients, arrivals, payments, treatments, messages to colleagues.",
    needs: "Needs a connection: bookings, allergies, visit notes.",
    back: "Back online — refresh to load the latest.",
    refresh: "Refresh",
  },
  ar: {
    offline: "أنت غير متصل، وهذه بيانات محفوظة على هذا الجهاز.",
    waits: "يُحفظ هنا ويُرسل لاحقاً: المرضى الجدد، الحضور، الدفعات، الإجراءات، رسائل الزملاء.",
    needs: "يحتاج اتصالاً: الحجوزات، الحساسية، ملاحظات الزيارات.",
    back: "عاد الاتصال — حدّث الصفحة لعرض أحدث البيانات.",
    refresh: "تحديث",
  },
};

/** `back`: the screen was opened without a network, and now there is one again. */
type OfflineBannerProps = { isAr: boolean; back: boolean; onReload: () => void };

export function OfflineBanner({ isAr, back, onReload }: OfflineBannerProps) {
  const t = COPY[isAr ? "ar" : "en"];
  const { storeBlocked } = useSyncStatus();
  // A device that can't store anything keeps nothing to be sent later. Another notice says so.
  const now = storeBlocked ? [t.offline] : [t.offline, t.waits, t.needs];
  return (
    <div role="status" className={styles.banner} data-offline-banner={back ? "back" : "1"}>
      <span className={styles.dot} aria-hidden="true" />
      <div className={styles.bannerText}>
        {(back ? [t.back] : now).map((text) => (
          <p key={text}>{text}</p>
        ))}
      </div>
      {back && (
        <button type="button" data-btn="card" onClick={onReload}>
          {t.refresh}
        </button>
      )}
    </div>
  );
}
