// For a button, or another element, that a form or a question replaces while it is open. When that closes, the element gets
// the focus back, unless the person has moved it elsewhere.
import { type RefObject, useLayoutEffect, useRef } from "react";

export function useFocusBack<Shown extends HTMLElement = HTMLButtonElement>(
  isOpen: boolean,
): RefObject<Shown | null> {
  const element = useRef<Shown>(null);
  const wasOpen = useRef(isOpen);
  useLayoutEffect(() => {
    // A dialog itself has it once its focused element is gone. A disabled button is about to lose it.
    const isLost = document.activeElement?.matches("body, [data-layer], :disabled") ?? true;
    if (wasOpen.current && !isOpen && isLost) {
      // It may close with a late answer, when the person has scrolled on.
      element.current?.focus({ preventScroll: true });
    }
    wasOpen.current = isOpen;
  }, [isOpen]);
  return element;
}
