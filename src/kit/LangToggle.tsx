// The button for the other language; the caller switches. Its label is in that language, for people who can't read the
// present one.
import type { ComponentProps } from "react";
import styles from "./LangToggle.module.css";

/** By the present language. */
const COPY = {
  en: { other: "ar", label: "التبديل إلى العربية", short: "AR" },
  ar: { other: "en", label: "Switch to English", short: "EN" },
};

type LangToggleProps = Omit<ComponentProps<"button">, "type" | "children"> & { isAr: boolean };

export function LangToggle({ isAr, className, ...rest }: LangToggleProps) {
  const { other, label, short } = COPY[isAr ? "ar" : "en"];
  return (
    <button
      lang={other}
      aria-label={label}
      {...rest}
      type="button"
      className={[styles.toggle, className].filter(Boolean).join(" ")}
    >
      {short}
    </button>
  );
}
