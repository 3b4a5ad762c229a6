// Stands in place of a screen whose code the server no longer has.
import { OLD_PAGE, reloadOldPage } from "../../../shell/boot/old-page.ts";
import { useStaff } from "../staff-context.tsx";
import styles from "./screens.module.css";

/**
 * Asks people to finish writing first, since a reload ends the page that holds their text.
 */
const COPY = {
  en: "This screen could not be loaded. The app may have been updated: finish what you have begun to write, then reload the page.",
  ar: "تعذّر تحميل هذه الشاشة. ربما تم تحديث التطبيق: أكمل ما بدأت بكتابته، ثم أعد تحميل الصفحة.",
};

/**
 * Carries the same `data-offline-route` value as the offline notice of `OfflineRouteHost`, so a
 * selector for "unavailable" finds either.
 */
export function OldPageNotice() {
  // Kept whole, because `reloadOldPage` takes the context itself.
  const staff = useStaff();
  const { lang } = staff;
  return (
    <>
      <p className={styles.notice} data-offline-route="unavailable">
        {COPY[lang]}
      </p>
      <button type="button" className="on-ground" data-btn="solid" onClick={() => reloadOldPage(staff)}>
        {OLD_PAGE[lang].reload}
      </button>
    </>
  );
}
