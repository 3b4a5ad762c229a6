// What a person can set on this device: alerts, installation, version. The settings of clinic and account come to
// this page with their own screens.
import { Link } from "wouter";
import { LanguageButton } from "../../shell/auth/LanguageButton.tsx";
import { InstallCard } from "../../shell/boot/InstallCard.tsx";
import { NotificationPrefsCard } from "../../shell/notify/NotificationPrefsCard.tsx";
import { PushNotificationsCard } from "../../shell/notify/PushNotificationsCard.tsx";
import { staffPushCardCopy } from "../../shell/notify/push-prompt-copy.ts";
import { ExternalLink } from "../../shell/services/ExternalLink.tsx";
import { LEGAL_PATHS } from "../../shell/services/legal-paths.ts";
import { UpdateCard } from "../../shell/updates/UpdateCard.tsx";
import { useStaff } from "../staff-context.tsx";
import styles from "./SettingsPage.module.css";

/**
 * Both languages carry the same keys, because the page looks a text up by name. The names terms,
 * privacy and agreement also pick the address from LEGAL_PATHS, so renaming one means changing it
 * in both languages, in the list inside the nav, and there.
 */
const COPY = {
  en: {
    title: "Settings",
    back: "Back",
    links: "Terms and privacy",
    terms: "Terms of Use",
    privacy: "Privacy Policy",
    agreement: "Service Agreement",
  },
  ar: {
    title: "الإعدادات",
    back: "رجوع",
    links: "الشروط والخصوصية",
    terms: "شروط الاستخدام",
    privacy: "سياسة الخصوصية",
    agreement: "اتفاقية الخدمة",
  },
};

/**
 * Works only below a provider of the staff context, since useStaff throws without one. The
 * notification preferences are tied to the id of the signed-in clinician. With StaffProvider,
 * toggleLang first loads the other language's texts; if that fails the page keeps its language and
 * a toast says so.
 */
export function SettingsPage() {
  const { session, lang, isAr, toggleLang } = useStaff();
  // These texts are part of this module, so unlike those in STR they need no loading before the
  // first drawing.
  const t = COPY[lang];
  return (
    <div className={styles.page}>
      <header className={styles.header}>
        <h1>{t.title}</h1>
        <Link href="/app" data-btn="back">
          {t.back}
        </Link>
      </header>
      <main className={styles.cards}>
        <PushNotificationsCard surface="staff" strings={staffPushCardCopy(isAr)} />
        <NotificationPrefsCard surface="staff" identity={session.clinician.id} />
        <InstallCard />
        <UpdateCard />
        <nav className={styles.links} aria-label={t.links}>
          {(["terms", "privacy", "agreement"] as const).map((name) => (
            <ExternalLink key={name} href={LEGAL_PATHS[name]}>
              {t[name]}
            </ExternalLink>
          ))}
        </nav>
      </main>
      <LanguageButton lang={lang} onChange={toggleLang} />
    </div>
  );
}
