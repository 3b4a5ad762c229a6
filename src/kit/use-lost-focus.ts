// For a part of the page whose rows, fields and questions come and go. When the one with the focus is gone, `next` gets the
// focus, so that somebody who works by keyboard goes on there.
import { type RefObject, useLayoutEffect, useRef } from "react";

export function useLostFocus(next: RefObject<HTMLElement | null>) {
  /** Also in a dialog that was opened from here. */
  const isInside = useRef(false);
  useLayoutEffect(() => {
    if (isInside.current && document.activeElement === document.body) {
      next.current?.focus({ preventScroll: true });
    }
  });
  return {
    onFocus: () => {
      isInside.current = true;
    },
    /** Not called for what React removes. */
    onBlur: () => {
      isInside.current = false;
    },
  };
}
