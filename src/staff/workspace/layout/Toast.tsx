// Draws what `showToast` and `showFailure` were given, over whatever is open.
import { type ReactNode, useLayoutEffect, useRef } from "react";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import { numbersInOrder } from "../../../kit/numbers-in-order.tsx";
import { useToastOffset } from "../../../shell/boot/bottom-chrome.ts";
import { useArrivingStaff, useToast } from "../staff-context.tsx";
import { staysLong, type ToastAction, type Toast as ToastMessage } from "../toast-store.ts";
import styles from "./Toast.module.css";
import { useClearOfAllergies } from "./use-clear-of-allergies.ts";

/** Above this many characters a message quotes a long text, which is scrolled. Presses go through shorter ones. */
const SCROLLS_ABOVE = 300;

const CLOSE = { en: "Hide message", ar: "إخفاء الرسالة" };

/** Always mounted: screen readers only announce what changes in a region that was there before. */
export function Toast() {
  const toast = useToast();
  const place = useKeyboardOpen() ? styles.overKeyboard : styles.place;
  const box = useRef<HTMLDivElement>(null);
  useClearOfAllergies(box, toast, "up");
  return (
    <div ref={box} className={place} style={{ bottom: useToastOffset() }} data-over-layers="">
      {/* With a new key, a screen reader also announces a message that says the same as the last. */}
      <div role="status">{toast && !toast.isFailure && <Message key={toast.since} toast={toast} />}</div>
      {toast?.isFailure && <Message key={toast.since} toast={toast} />}
    </div>
  );
}

function Message({ toast }: { toast: ToastMessage }) {
  const text = numbersInOrder(toast.text);
  if (!staysLong(toast)) return <p className={styles.message}>{text}</p>;
  return (
    <LongMessage>
      <p
        role={toast.isFailure ? "alert" : undefined}
        data-quotes={toast.text.length > SCROLLS_ABOVE || undefined}
      >
        {text}
      </p>
      {toast.action && <ActionButton {...toast.action} />}
      <CloseButton />
    </LongMessage>
  );
}

/** When it closes, also by itself, the focus returns to where it came from. */
function LongMessage({ children }: { children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null);
  const lastFocused = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const own = box.current;
    return () => {
      if (own?.contains(document.activeElement)) lastFocused.current?.focus();
    };
  }, []);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only notes where the focus came from
    <div
      ref={box}
      className={styles.long}
      onFocus={({ relatedTarget }) => {
        if (!box.current?.contains(relatedTarget)) lastFocused.current = relatedTarget as HTMLElement | null;
      }}
      // A press must not take the focus from the field in which somebody is typing.
      onMouseDown={(event) => event.preventDefault()}
    >
      {children}
    </div>
  );
}

function ActionButton({ label, run }: ToastAction) {
  const { closeToast } = useArrivingStaff();
  const button = useRef<HTMLButtonElement>(null);
  // The button that was pressed may be gone, and with it the focus. People who use the keyboard then get it here.
  useLayoutEffect(() => {
    if (document.activeElement !== document.body) return;
    button.current?.focus();
    if (!button.current?.matches(":focus-visible")) button.current?.blur();
  }, []);
  return (
    <button
      ref={button}
      type="button"
      className={styles.action}
      onClick={() => {
        closeToast();
        run();
      }}
    >
      {label}
    </button>
  );
}

function CloseButton() {
  const { lang, closeToast } = useArrivingStaff();
  return (
    <button
      type="button"
      className={styles.close}
      aria-label={CLOSE[lang]}
      title={CLOSE[lang]}
      onClick={closeToast}
    >
      ×
    </button>
  );
}
