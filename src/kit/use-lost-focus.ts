// For a part of the page whose rows, fields and questions come and go. When the one with the focus is gone, `next` gets the
// focus, so that somebody who works by keyboard goes on there.
import { type FocusEvent, type RefObject, useLayoutEffect, useRef } from "react";

export function useLostFocus(next: RefObject<HTMLElement | null>) {
  /** What was focused last, also in a dialog that was opened from here. */
  const focused = useRef<Element>(null);
  useLayoutEffect(() => {
    const { activeElement } = document;
    const dialog = next.current?.closest("[data-layer]");
    const isNowhere = activeElement === document.body || activeElement === dialog;
    if (!focused.current || focused.current.isConnected || !isNowhere) return;
    focused.current = null;
    next.current?.focus({ preventScroll: true });
  });
  return {
    onFocus: ({ target }: FocusEvent) => {
      focused.current = target;
    },
    /** Not called for what React removes. */
    onBlur: ({ target }: FocusEvent) => {
      // A button that is disabled during a save may be gone after it.
      if (!target.matches(":disabled")) focused.current = null;
    },
  };
}
