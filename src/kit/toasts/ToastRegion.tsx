// Draws a message of the toast store, over whatever is open.

import { type ReactNode, type Ref, useLayoutEffect, useRef } from "react";
import type { Lang } from "../../data/tables/in-language.ts";
import { Icon } from "../Icon.tsx";
import { useKeyboardOpen } from "../keyboard/use-keyboard-open.ts";
import { numbersInOrder } from "../numbers-in-order.tsx";
import { isSecondPress } from "../second-press.ts";
import styles from "./ToastRegion.module.css";
import { staysLong, type Toast, type ToastAction } from "./toast-store.ts";

/** Above this many characters a message quotes a long text, which is scrolled. Presses go through shorter ones. */
const SCROLLS_ABOVE = 300;

/** For a slow second press of a key, which was meant for the button that is gone. */
const REST_MS = 1000;

const CLOSE = { en: "Hide message", ar: "إخفاء الرسالة" };

type ToastRegionProps = {
  toast: Toast | null;
  lang: Lang;
  onClose: () => void;
  /** Its distance from the bottom of the screen. */
  bottom: string | number;
  ref?: Ref<HTMLDivElement>;
};

/** Always mounted: screen readers only announce what changes in a region that was there before. */
export function ToastRegion({ toast, lang, onClose, bottom, ref }: ToastRegionProps) {
  const place = useKeyboardOpen() ? styles.overKeyboard : styles.place;
  const message = toast && <Message key={toast.since} {...{ toast, lang, onClose }} />;
  return (
    <div ref={ref} className={place} style={{ bottom }} data-over-layers="">
      {/* With a new key, a screen reader also announces a message that says the same as the last. */}
      <div role="status">{!toast?.isFailure && message}</div>
      {toast?.isFailure && message}
    </div>
  );
}

type MessageProps = { toast: Toast; lang: Lang; onClose: () => void };

function Message({ toast, lang, onClose }: MessageProps) {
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
      {toast.action && <ActionButton action={toast.action} onClose={onClose} />}
      <button
        type="button"
        className={styles.close}
        aria-label={CLOSE[lang]}
        title={CLOSE[lang]}
        onClick={(event) => isSecondPress(event) || onClose()}
      >
        <Icon name="cross" />
      </button>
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

type ActionButtonProps = { action: ToastAction; onClose: () => void };

function ActionButton({ action, onClose }: ActionButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  const restsUntil = useRef(0);
  // The button that was pressed may be gone, and with it the focus. People who use the keyboard then get it here.
  useLayoutEffect(() => {
    if (document.activeElement !== document.body) return;
    button.current?.focus();
    if (!button.current?.matches(":focus-visible")) button.current?.blur();
    else restsUntil.current = performance.now() + REST_MS;
  }, []);
  return (
    <button
      ref={button}
      type="button"
      className={styles.action}
      onClick={(event) => {
        // A click by keyboard has no count.
        if (event.detail === 0 && performance.now() < restsUntil.current) return;
        if (isSecondPress(event)) return;
        onClose();
        action.run();
      }}
    >
      {action.label}
    </button>
  );
}
