// Switches the language of the interface; its caller does it. It speaks to those who look for the other language.
import type { ComponentProps } from "react";
import styles from "./LangToggle.module.css";

type LangToggleProps = Omit<ComponentProps<"button">, "type" | "children"> & { isAr: boolean };

export const LangToggle = ({ isAr, className, ...rest }: LangToggleProps) => (
  <button
    lang={isAr ? "en" : "ar"}
    aria-label={isAr ? "Switch to English" : "التبديل إلى العربية"}
    {...rest}
    type="button"
    className={[styles.toggle, className].filter(Boolean).join(" ")}
  >
    {isAr ? "EN" : "AR"}
  </button>
);
