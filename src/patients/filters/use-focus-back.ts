// For a button that a form or a question replaces while it is open. When that closes the button gets the focus back,
// unless the person has moved it elsewhere.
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
