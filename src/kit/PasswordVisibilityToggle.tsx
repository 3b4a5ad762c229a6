// The eye beside a password field. It only reports the press; its caller shows or hides the text.
import type { CSSProperties } from "react";
import styles from "./PasswordVisibilityToggle.module.css";

const LABELS = {
  ar: { show: "إظهار كلمة المرور", hide: "إخفاء كلمة المرور" },
  en: { show: "Show password", hide: "Hide password" },
};

/**
 * Returns both texts, because the toggle itself picks one by `visible`. Anything but a true `isAr`
 * gives the English pair.
 */
export const passwordToggleLabels = (isAr: boolean) => LABELS[isAr ? "ar" : "en"];

type PasswordVisibilityToggleProps = {
  visible: boolean;
  onToggle: () => void;
  labelShow: string;
  labelHide: string;
  style?: CSSProperties;
};

/**
 * Keeps no state: `visible` alone decides the pressed state, the label and the stroke across the
 * eye, so a press changes nothing here until the caller passes a new value. `onToggle` gets no
 * click event.
 */
export function PasswordVisibilityToggle(props: PasswordVisibilityToggleProps) {
  const { visible, onToggle, labelShow, labelHide, style } = props;
  return (
    <button
      type="button"
      className={styles.toggle}
      style={style}
      aria-pressed={visible}
      aria-label={visible ? labelHide : labelShow}
      data-testid="pw-toggle"
      onClick={() => onToggle()}
    >
      <svg viewBox="0 0 24 24" aria-hidden="true">
        <path d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12Z" />
        <circle cx="12" cy="12" r="2.9" />
        {visible && <path d="M4 4l16 16" />}
      </svg>
    </button>
  );
}
