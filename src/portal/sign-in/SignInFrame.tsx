// The card of the pages before the sign-in: the clinic's mark and name above, the language switch and what may help below.
import type { ReactNode } from "react";
import { inLanguage } from "../../data/tables/in-language.ts";
import { LangToggle } from "../../kit/LangToggle.tsx";
import { CallClinic } from "../look/CallClinic.tsx";
import { ppCard, ppType } from "../look/style-tokens.ts";
import { englishEnabled, usePortal } from "../portal-context.ts";
import styles from "./sign-in.module.css";

/**
 * `brand` may be null, and the card and its children are shown all the same, only without
 * initials. These are hidden from screen readers because the name stands right beside them.
 */
export function SignInFrame({ title, children }: { title: string; children: ReactNode }) {
  // The switch appears only where `englishEnabled` allows it. At a clinic without English the
  // portal stays Arabic, and `usePortalLanguage` would ignore the press.
  const { t, isAr, brand, toggleLang } = usePortal();
  return (
    <main className={styles.page}>
      <header className={styles.clinic}>
        <span className={styles.initials} aria-hidden="true">
          {brand?.initials}
        </span>
        <div className={styles.names}>
          <p style={ppType.h2}>{inLanguage(brand?.nameEn, brand?.nameAr, isAr)}</p>
          <p className={styles.soft} style={ppType.small}>
            {t.portalTag}
          </p>
        </div>
        {englishEnabled(brand) && <LangToggle isAr={isAr} onClick={toggleLang} />}
      </header>
      <section className={styles.card} style={ppCard()}>
        <h1 style={ppType.h1}>{title}</h1>
        {children}
      </section>
      <CallClinic />
    </main>
  );
}
