// For a button that a form or a question replaces while it is open. When that closes the button gets the focus back,
// unless the person has moved it elsewhere.
import { type RefObject, useLayoutEffect, useRef } from "react";

export function useFocusBack(isOpen: boolean): RefObject<HTMLButtonElement | null> {
  const button = useRef<HTMLButtonElement>(null);
  const wasOpen = useRef(isOpen);
  useLayoutEffect(() => {
    if (wasOpen.current && !isOpen && document.activeElement === document.body) {
      // It may close with a late answer, when the person has scrolled on.
      button.current?.focus({ preventScroll: true });
    }
    wasOpen.current = isOpen;
  }, [isOpen]);
  return button;
}
