// For a button that a form or a question takes the place of: it has the focus again when that closes, unless the person
// has gone elsewhere.
import { type RefObject, useLayoutEffect, useRef } from "react";

export function useFocusBack(isOpen: boolean): RefObject<HTMLButtonElement | null> {
  const button = useRef<HTMLButtonElement>(null);
  const wasOpen = useRef(isOpen);
  useLayoutEffect(() => {
    if (wasOpen.current && !isOpen && document.activeElement === document.body) button.current?.focus();
    wasOpen.current = isOpen;
  }, [isOpen]);
  return button;
}
