// Shown for a screen that is not built yet.
import { useStaff } from "../staff-context.tsx";
import styles from "./ComingScreen.module.css";
import { screenForPath } from "./screen-table.ts";
import { screenTitle } from "./screen-title.ts";
import { useLivePathname } from "./use-live-pathname.ts";

/**
 * Indexed directly by `lang` with no fallback, so each language that `useStaff` can give needs an
 * entry.
 */
const COPY = {
  en: "We are still preparing this screen. You will find it here with one of the next updates.",
  ar: "ما زلنا نجهّز هذه الشاشة، وستجدها هنا مع أحد التحديثات القادمة.",
};

/**
 * Takes the screen from the live address and not from a prop, so one component serves whichever
 * path leads here. The same value gives the heading and `data-coming-screen`. The picture is
 * decoration and hidden from screen readers.
 */
export function ComingScreen() {
  const { isAr, lang, t } = useStaff();
  const screen = screenForPath(useLivePathname());
  return (
    <section className={styles.card} data-coming-screen={screen}>
      <svg viewBox="0 0 72 56" className={styles.picture} aria-hidden="true">
        <rect x="6" y="6" width="60" height="44" rx="8" />
        <path d="M6 18h60M14 12h.01M21 12h.01" />
        <path data-soft="" d="M16 28h18M16 35h12M16 42h16" />
        <path d="M51 29v6l4 3" />
        <circle cx="51" cy="35" r="9" />
      </svg>
      <h2>{screenTitle(screen, isAr, t)}</h2>
      <p>{COPY[lang]}</p>
    </section>
  );
}
