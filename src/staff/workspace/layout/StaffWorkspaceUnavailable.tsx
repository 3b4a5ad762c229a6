// Replaces the workspace when the session can't be read. Texts and colours are its own, because nothing else is sure to
// have loaded.
import type { Lang } from "../../../shell/boot/language.ts";
import { reloadPage } from "../../../shell/boot/reload-page.ts";
import { fontTokens, staffThemeTokens } from "../../../shell/boot/staff-themes.ts";
import type { StaffThemeId } from "../../../shell/boot/theme-mode.ts";
import styles from "./StaffWorkspaceUnavailable.module.css";

/**
 * Each reason is a key of `COPY` and `ICONS`, and with `Text` appended it names the longer text. A
 * new reason therefore needs both texts in both languages, and an icon.
 */
type UnavailableReason = "offline" | "error";

const COPY = {
  en: {
    app: "Tavrin · clinic app",
    offline: "You are offline",
    offlineText:
      "The clinic app needs a connection to open today's schedule and patient files. Check your connection, then try again.",
    error: "Could not open your workspace",
    errorText: "We reached the server, but it could not answer just now. Try again in a moment.",
    retry: "Try again",
  },
  ar: {
    app: "تافرين · تطبيق العيادة",
    offline: "لا يوجد اتصال بالإنترنت",
    offlineText: "تطبيق العيادة يحتاج اتصالًا لفتح جدول اليوم وملفات المرضى. تحقّق من الاتصال ثم أعد المحاولة.",
    error: "تعذّر فتح مساحة العمل",
    errorText: "وصلنا إلى الخادم لكنه لم يتمكن من الرد الآن. أعد المحاولة بعد لحظات.",
    retry: "إعادة المحاولة",
  },
};

/**
 * Paths for a square of 24 × 24. The closing `h.01` is a line of almost no length, which appears
 * as a dot when the stroke has round ends.
 */
const ICONS: Record<UnavailableReason, string> = {
  offline:
    "M4 4l16 16M8.6 15.6a4.8 4.8 0 0 1 3.4-1.4M4.8 11.8a10.2 10.2 0 0 1 2.8-2M13.4 8.9a10.2 10.2 0 0 1 5.8 2.9M12 19h.01",
  error: "M12 3a9 9 0 1 0 0 18a9 9 0 1 0 0-18M12 7.5v5.5M12 16.5h.01",
};

type UnavailableProps = { reason: UnavailableReason; palette: StaffThemeId; lang: Lang; isAr: boolean };

/**
 * Sets theme, fonts, direction and language on its own root, so it doesn't depend on an ancestor
 * for them. The button reloads the whole page instead of asking for the session again, so the
 * start is repeated from the beginning.
 */
export function StaffWorkspaceUnavailable({ reason, palette, lang, isAr }: UnavailableProps) {
  // With the reason `offline`, the heading is `t.offline` and the paragraph `t.offlineText`.
  const t = COPY[lang];
  return (
    <div
      role="status"
      className={styles.screen}
      style={{ ...staffThemeTokens(palette), ...fontTokens(lang) }}
      data-staff-offline={reason}
      data-staff-theme={palette}
      dir={isAr ? "rtl" : "ltr"}
      lang={lang}
    >
      <div className={styles.card}>
        <p className={styles.app}>{t.app}</p>
        <svg viewBox="0 0 24 24" aria-hidden="true">
          <path d={ICONS[reason]} />
        </svg>
        <h1>{t[reason]}</h1>
        <p className={styles.text}>{t[`${reason}Text`]}</p>
        <button type="button" data-btn="solid" data-staff-offline-retry="" onClick={reloadPage}>
          {t.retry}
        </button>
      </div>
    </div>
  );
}
