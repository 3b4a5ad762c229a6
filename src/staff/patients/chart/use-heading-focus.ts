// The row or button that opened the file is gone from the page, and the focus with it. The heading gets it, so that a
// screen reader says whose file this is and the Tab key goes on from there.
import { type RefObject, useEffect, useRef } from "react";

export function useHeadingFocus(): RefObject<HTMLHeadingElement | null> {
  const heading = useRef<HTMLHeadingElement>(null);
  useEffect(() => {
    if (document.activeElement === document.body) heading.current?.focus({ preventScroll: true });
  }, []);
  return heading;
}
