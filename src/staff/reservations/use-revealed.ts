import { type RefObject, useEffect, useRef } from "react";
import { scrollBehavior } from "../../kit/scroll-behavior.ts";

/** For the element of a booking that somebody is led to: it scrolls itself into view as soon as it is there. */
export function useRevealed<Shown extends HTMLElement>(
  isRevealed: boolean,
  onRevealed: () => void,
): RefObject<Shown | null> {
  const element = useRef<Shown>(null);
  useEffect(() => {
    if (!isRevealed) return;
    element.current?.scrollIntoView({ block: "center", behavior: scrollBehavior() });
    onRevealed();
  }, [isRevealed, onRevealed]);
  return element;
}
