// Above every screen while there is no network: what can be done now, and what can't.
import { useSyncStatus } from "../reads/use-sync-status.ts";
import styles from "./screens.module.css";

const COPY = {
  en: {
    offline: "You are offline — this is data saved on this device.",
    waits:
      "Kept here and sent later, while the app is open: new patients, arrivals, payments, procedures, messages to colleagues.",
    needs:
      "Can’t be saved offline: bookings, new invoices, new medicines, allergies, visit notes, messages to patients.",
    back: "Back online — refresh to load the latest.",
    refresh: "Refresh",
  },
  ar: {
    offline: "أنت غير متصل — هذه بيانات محفوظة على هذا الجهاز.",
    waits:
      "تُحفظ هنا وتُرسل عند عودة الاتصال والتطبيق مفتوح: المرضى الجدد، تسجيل الوصول، الدفعات، الإجراءات، الرسائل إلى الزملاء.",
    needs:
      "لا تُحفظ دون اتصال: الحجوزات، الفواتير الجديدة، الأدوية الجديدة، الحساسية، ملاحظات الزيارات، الرسائل إلى المرضى.",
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
        <button type="button" data-btn="solid" onClick={onReload}>
          {t.refresh}
        </button>
      )}
    </div>
  );
}
