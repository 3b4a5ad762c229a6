// A plain page for reading and writing the clinic's records, also without a network. Each part is deleted when the
// workspace has a screen for it.
import { useMemo, useState } from "react";
import { Link, useSearch } from "wouter";
import { inLanguage } from "../../data/tables/in-language.ts";
import { LanguageButton } from "../../shell/auth/LanguageButton.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { RECORDS_PATH } from "../../shell/routes/routes.ts";
import { WaysOut } from "../../staff/workspace/account/WaysOut.tsx";
import { useSyncStatus } from "../../staff/workspace/reads/use-sync-status.ts";
import { useStaff } from "../../staff/workspace/staff-context.tsx";
import { AnyCall } from "./AnyCall.tsx";
import { Patients } from "./Patients.tsx";
import { RecordsPageProvider } from "./page-context.ts";
import styles from "./records.module.css";
import { SyncPanel } from "./SyncPanel.tsx";

const COPY = {
  en: { title: "The clinic’s records", patients: "Patients", calls: "Any call" },
  ar: { title: "سجلات العيادة", patients: "المرضى", calls: "أي عملية" },
};

/**
 * A key here is the value of "part" in the address, the name of its label in COPY and its place in
 * the navigation. A new part therefore needs a label in both languages.
 */
const PARTS = { patients: Patients, calls: AnyCall };
type Part = keyof typeof PARTS;

/**
 * Holds what the parts share and gives it to them through the context: the session, the language,
 * and a round that changes when records may have changed.
 */
export function RecordsPage() {
  const { session, lang, toggleLang } = useStaff();
  // Counts the finished writes of the page, failed ones included, since useWrite calls readAgain
  // in either case. Only a change of the number matters.
  const [writes, setWrites] = useState(0);
  const { queued } = useSyncStatus();
  // The cast is a claim that isn't checked until the next line; the address may hold anything, or
  // nothing.
  const asked = new URLSearchParams(useSearch()).get("part") as Part;
  // Looks at own keys only, so "toString" in the address isn't taken for a part. A missing
  // parameter is null, which is looked up as "null", isn't found, and gives "patients".
  const part = Object.hasOwn(PARTS, asked) ? asked : "patients";
  const Shown = PARTS[part];
  // Kept the same object until one of its inputs changes, so other renders of the page don't
  // redraw every reader of the context. The round goes from "2 1" to "2 0" when a queued write has
  // gone out; the blank keeps 1 and 12 apart from 11 and 2.
  const page = useMemo(
    () => ({
      session,
      lang,
      // Sent writes may have changed what the server answers.
      round: `${writes} ${queued}`,
      // Counts from the previous value, so several writes that end together are all counted.
      readAgain: () => setWrites((before) => before + 1),
    }),
    [session, lang, writes, queued],
  );
  const t = COPY[lang];
  const { clinician, clinic } = session;
  return (
    <RecordsPageProvider value={page}>
      <div className={styles.page}>
        <header className={styles.header}>
          <div>
            <h1>{t.title}</h1>
            <p {...AUTO_DIR}>
              {inLanguage(clinician.fullName, clinician.fullNameAr, lang === "ar")} ·{" "}
              {inLanguage(clinic.name, clinic.nameAr, lang === "ar")}
            </p>
          </div>
          <nav className={styles.row} aria-label={t.title}>
            {(Object.keys(PARTS) as Part[]).map((name) => (
              <Link
                key={name}
                href={`${RECORDS_PATH}?part=${name}`}
                data-btn="back"
                aria-current={name === part ? "page" : undefined}
              >
                {t[name]}
              </Link>
            ))}
          </nav>
        </header>
        <SyncPanel />
        <main>
          <Shown />
        </main>
        <footer className={styles.row}>
          <WaysOut lang={lang} />
          <LanguageButton lang={lang} onChange={toggleLang} />
        </footer>
      </div>
    </RecordsPageProvider>
  );
}
