// The foot of a long form, with its button for saving. The form scrolls under this bar, which also stays above a phone's
// keyboard.
import { type ReactNode, useEffect, useRef } from "react";
import { useCoveredHeight } from "../../../kit/keyboard/use-covered-height.ts";
import { useKeyboardOpen } from "../../../kit/keyboard/use-keyboard-open.ts";
import styles from "./SaveBar.module.css";

const AIR_PX = 12;

export function SaveBar({ children }: { children: ReactNode }) {
  const bar = useRef<HTMLElement>(null);
  const isKeyboardOpen = useKeyboardOpen();
  const bottom = useCoveredHeight();

  // The browser brings a field above the keyboard, but not above this bar.
  useEffect(() => {
    if (!isKeyboardOpen) return;
    let frame = 0;
    const liftField = () => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        const field = document.activeElement?.getBoundingClientRect();
        const top = bar.current?.getBoundingClientRect().top;
        if (field && top && field.bottom > top) scrollBy({ top: field.bottom - top + AIR_PX });
      });
    };
    liftField();
    const form = bar.current?.closest("form");
    form?.addEventListener("focusin", liftField);
    return () => {
      cancelAnimationFrame(frame);
      form?.removeEventListener("focusin", liftField);
    };
  }, [isKeyboardOpen]);

  return (
    <footer ref={bar} className={styles.bar} style={isKeyboardOpen ? { bottom } : undefined}>
      {children}
    </footer>
  );
}
