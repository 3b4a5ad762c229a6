// Draws what `showToast` and `showFailure` were given, over whatever is open and out of the way of what is typed.
import { useLayoutEffect, useRef } from "react";
import { useKeyboardOpen } from "../../kit/keyboard/use-keyboard-open.ts";
import { numbersInOrder } from "../../kit/numbers-in-order.tsx";
import { useArrivingStaff, useToast } from "../staff-context.tsx";
import styles from "./Toast.module.css";

const CLOSE = { en: "Hide message", ar: "إخفاء الرسالة" };

/** Always there, so that a screen reader hears what comes into it. */
export function Toast() {
  const toast = useToast();
  const isTyping = useKeyboardOpen();
  return (
    <div className={isTyping ? styles.low : styles.high} data-over-layers="">
      {/* The keys make a message that is said twice be heard twice. */}
      <div role="status">
        {toast && !toast.isFailure && (
          <p key={toast.since} className={styles.message}>
            {numbersInOrder(toast.text)}
          </p>
        )}
      </div>
      {toast?.isFailure && (
        <div key={toast.since} className={styles.failure}>
          <p role="alert">{numbersInOrder(toast.text)}</p>
          <CloseButton />
        </div>
      )}
    </div>
  );
}

function CloseButton() {
  const { lang, closeToast } = useArrivingStaff();
  const button = useRef<HTMLButtonElement>(null);
  const lastFocused = useRef<HTMLElement>(null);
  // Whoever came here by keyboard goes back to where they were, also when the message goes by itself.
  useLayoutEffect(() => {
    const own = button.current;
    return () => {
      if (own === document.activeElement) lastFocused.current?.focus();
    };
  }, []);
  return (
    <button
      ref={button}
      type="button"
      aria-label={CLOSE[lang]}
      title={CLOSE[lang]}
      onFocus={({ relatedTarget }) => {
        lastFocused.current = relatedTarget as HTMLElement | null;
      }}
      // A press leaves the focus, and a phone's keyboard, with the field that is being typed in.
      onMouseDown={(event) => event.preventDefault()}
      onClick={closeToast}
    >
      ×
    </button>
  );
}
