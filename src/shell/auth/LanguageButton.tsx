// Switches to the other language. Its label is that language's name, in that language.
import type { Lang } from "../boot/language.ts";
import styles from "./LanguageButton.module.css";
import { LOGIN_COPY } from "./login-copy.ts";

export function LanguageButton({ lang, onChange }: { lang: Lang; onChange: (lang: Lang) => void }) {
  const other = lang === "ar" ? "en" : "ar";
  return (
    <button
      type="button"
      className={styles.language}
      data-btn="back"
      lang={other}
      onClick={() => onChange(other)}
    >
      {LOGIN_COPY[lang].toggle}
    </button>
  );
}
