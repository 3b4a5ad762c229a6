// What a person can set on this device: colours, language, alerts, installation, version. The settings of clinic and
// account come to this page with their own screens.
import { Link } from "wouter";
import { LanguageButton } from "../shell/auth/LanguageButton.tsx";
import { InstallCard } from "../shell/boot/InstallCard.tsx";
import { NotificationPrefsCard } from "../shell/notify/NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "../shell/notify/PushNotificationsCard.tsx";
import { staffPushCardCopy } from "../shell/notify/push-prompt-copy.ts";
import { ExternalLink } from "../shell/services/ExternalLink.tsx";
import { LEGAL_PATHS } from "../shell/services/legal-paths.ts";
import { UpdateCard } from "../shell/updates/UpdateCard.tsx";
import { WaysOut } from "../workspace/account/WaysOut.tsx";
import { settings as arabic } from "../workspace/dictionary/ar/settings.ts";
import { settings as english } from "../workspace/dictionary/en/settings.ts";
import { SCREEN_PATHS } from "../workspace/screens/screen-table.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { ThemeSwatches } from "../workspace/theme-picker/ThemeSwatches.tsx";
import styles from "./SettingsPage.module.css";

/**
 * Each language takes the whole settings dictionary and adds the words for the links. The added
 * keys come last, so they would win over dictionary entries of the same name. Both languages need
 * the same keys, as the page reads them without a fallback.
 */
const COPY = {
  en: {
    ...english,
    links: "Terms and privacy",
    terms: "Terms of Use",
    privacy: "Privacy Policy",
    agreement: "Service Agreement",
  },
  ar: {
    ...arabic,
    links: "الشروط والخصوصية",
    terms: "شروط الاستخدام",
    privacy: "سياسة الخصوصية",
    agreement: "اتفاقية الخدمة",
  },
};

/**
 * Most cards look after themselves and get only what ties them to the staff app or to this person.
 * The link to the analytics screen is the one part that depends on the role: it is there for
 * "clinician" and left out for others. The names of the legal links look up both their path and
 * their words, so a further link needs an entry in LEGAL_PATHS and one in each language above.
 */
export function SettingsPage() {
  // Theme and language are held by the staff context and not by this page: the swatches and the
  // language button only call its setters, and the page is drawn again with the new values.
  const { t, session, role, lang, isAr, toggleLang, palette, setPalette } = useStaff();
  // Picked anew at each render, so the page's own words follow a change of language at once. The
  // analytics card mixes both sources: its title and link come from t, its hint from here.
  const copy = COPY[lang];
  return (
    <div className={styles.cards}>
      <section className={styles.card}>
        <h2>{copy.setSecAppearance}</h2>
        <ThemeSwatches selected={palette} onPick={setPalette} />
        <LanguageButton lang={lang} onChange={toggleLang} />
      </section>
      {role === "clinician" && (
        <section className={styles.card}>
          <h2>{t.anTitle}</h2>
          <p>{copy.setSecAdminAnalyticsHint}</p>
          <Link href={SCREEN_PATHS.analytics} data-btn="back" data-settings-admin="analytics">
            {t.navAnalytics}
          </Link>
        </section>
      )}
      <PushNotificationsCard surface="staff" strings={staffPushCardCopy(isAr)} />
      <NotificationPrefsCard surface="staff" identity={session.clinician.id} />
      <InstallCard />
      <UpdateCard />
      <nav className={styles.links} aria-label={copy.links}>
        {(["terms", "privacy", "agreement"] as const).map((name) => (
          <ExternalLink key={name} href={LEGAL_PATHS[name]}>
            {copy[name]}
          </ExternalLink>
        ))}
      </nav>
      <section className={styles.card}>
        <h2>{copy.logoutEverywhereTitle}</h2>
        <p>{copy.logoutEverywhereHint}</p>
        <WaysOut lang={lang} ways={["signOutEverywhere"]} />
      </section>
    </div>
  );
}
