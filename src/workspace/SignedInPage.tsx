// Every staff page, until the workspace opens here: who is signed in and where, and the way out.
import { useState } from "react";
import { Link } from "wouter";
import { HAS_TRIAL_PAGES } from "../data/settings.ts";
import { inLanguage } from "../data/tables/in-language.ts";
import { AUTO_DIR } from "../shell/boot/language.ts";
import { RECORDS_PATH } from "../shell/routes/routes.ts";
import { NotificationArchive } from "./notifications/NotificationArchive.tsx";
import styles from "./SignedInPage.module.css";
import { EntranceCard } from "./StaffEntrance.tsx";
import { useStaff } from "./staff-context.tsx";

/**
 * The keys clinician and receptionist are the values of a session's role, by which WhoIsIn looks
 * up its wording. A further role needs a text in both languages.
 */
const COPY = {
  en: {
    clinician: "Dentist",
    receptionist: "Receptionist",
    records: "The clinic’s records",
    settings: "Settings",
  },
  ar: { clinician: "طبيب أسنان", receptionist: "الاستقبال", records: "سجلات العيادة", settings: "الإعدادات" },
};

/**
 * Must be rendered inside the staff context, which StaffEntrance sets up only once its gate is
 * open. That is why a session can be taken for granted here.
 */
export function SignedInPage() {
  const { lang, toggleLang, t } = useStaff();
  // Kept at this level because the button that opens the archive is inside the card, while the
  // archive itself stands beside it.
  const [archiveOpen, setArchiveOpen] = useState(false);
  return (
    <>
      <EntranceCard lang={lang} chooseLang={toggleLang}>
        <WhoIsIn />
        {HAS_TRIAL_PAGES && (
          <Link href={RECORDS_PATH} data-btn="solid">
            {COPY[lang].records}
          </Link>
        )}
        <button type="button" data-btn="back" onClick={() => setArchiveOpen(true)}>
          {t.notifArchiveTitle}
        </button>
        <Link href="/app/settings" data-btn="back">
          {COPY[lang].settings}
        </Link>
      </EntranceCard>
      <NotificationArchive open={archiveOpen} onClose={() => setArchiveOpen(false)} />
    </>
  );
}

/**
 * The clinic's initial is hidden from screen readers, as the full name is read out below. Names
 * may be in another script than the page, so the person's gets its own direction and the clinic's
 * is isolated by bdi from the dot before it.
 */
function WhoIsIn() {
  const { session, lang, isAr } = useStaff();
  const { clinic, clinician, role } = session;
  return (
    <header className={styles.who}>
      <span className={styles.clinic} aria-hidden="true">
        {inLanguage(clinic.initial, clinic.initialAr, isAr)}
      </span>
      <div>
        <h1 {...AUTO_DIR}>{inLanguage(clinician.fullName, clinician.fullNameAr, isAr)}</h1>
        <p>
          {COPY[lang][role]} · <bdi>{inLanguage(clinic.name, clinic.nameAr, isAr)}</bdi>
        </p>
      </div>
    </header>
  );
}
