// The frame of the pages outside the app, such as the sign-in: background, one card with the product's mark, and the
// language switch. The parts below are for the card's content, so that all these pages look alike.
import { type ComponentProps, type ReactNode, useId } from "react";
import { TAVRIN_MARK_PATH, TAVRIN_WORDMARK } from "../boot/brand.ts";
import type { Lang } from "../boot/language.ts";
import styles from "./FrontDoor.module.css";
import { LanguageButton } from "./LanguageButton.tsx";

type FrontDoorProps = {
  title: string;
  subtitle?: string;
  lang: Lang;
  /** Without it the page shows no language switch. `usePageLanguage` gives both. */
  onLangChange?: (lang: Lang) => void;
  children?: ReactNode;
};

export function FrontDoor({ title, subtitle, lang, onLangChange, children }: FrontDoorProps) {
  return (
    <div className={styles.ground} lang={lang} dir={lang === "ar" ? "rtl" : "ltr"}>
      <main className={styles.card}>
        <header className={styles.header}>
          <span className={styles.tile}>
            <svg viewBox="0 0 96 96" aria-hidden="true">
              <path d={TAVRIN_MARK_PATH} />
            </svg>
          </span>
          <div className={styles.titles}>
            <h1 className={styles.title}>{title}</h1>
            {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
          </div>
        </header>
        <div className={styles.body}>{children}</div>
      </main>
      <footer className={styles.footer}>
        <span>{TAVRIN_WORDMARK}</span>
        {onLangChange && <LanguageButton lang={lang} onChange={onLangChange} />}
      </footer>
    </div>
  );
}

/** "primary" is the one thing to do now, "quiet" everything else. */
type Look = { look: "primary" | "quiet" };
const buttonLook = (look: Look["look"]) =>
  look === "primary"
    ? { className: styles.button, "data-btn": "solid" }
    : { className: `${styles.button} ${styles.quiet}`, "data-btn": "back" };

export function DoorButton({ look, ...button }: ComponentProps<"button"> & Look) {
  return <button type="button" {...button} {...buttonLook(look)} />;
}

/** A link that looks like a button. */
export function DoorLink({ look, ...link }: ComponentProps<"a"> & Look) {
  return <a {...link} {...buttonLook(look)} />;
}

/**
 * For e-mail addresses, passwords and codes: they are written left to right in both languages, and a phone must not
 * correct them, not even a visible password. `children` stand at the field's end. The Tab key reaches the field
 * before `besideLabel`.
 */
export function DoorField({
  label,
  besideLabel,
  children,
  ...input
}: ComponentProps<"input"> & { label: string; besideLabel?: ReactNode }) {
  const ownId = useId();
  const id = input.id ?? ownId;
  return (
    <div className={styles.labelled}>
      <label className={styles.label} htmlFor={id}>
        {label}
      </label>
      <div className={styles.field} dir="ltr">
        <input autoCapitalize="none" autoCorrect="off" spellCheck={false} {...input} id={id} />
        {children}
      </div>
      {besideLabel}
    </div>
  );
}

/** Something the person must know before going on; read out at once. */
export function DoorAlert({
  tone = "danger",
  ...alert
}: ComponentProps<"p"> & { tone?: "danger" | "neutral" }) {
  return <p role="alert" {...alert} className={`${styles.alert} ${styles[tone]}`} />;
}
