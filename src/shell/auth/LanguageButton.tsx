// Switches to the other language. Its label is that language's name, in that language.
import type { Lang } from "../boot/language.ts";
import styles from "./LanguageButton.module.css";
import { OTHER_LANGUAGE } from "./page-language.ts";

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
      {OTHER_LANGUAGE[lang]}
    </button>
  );
}
