import { type RefObject, useEffect, useRef, useState } from "react";

/** Whether the element is in view, or no further from it than `ahead` pixels. */
export function useInView<Shown extends Element>(ahead: number): [RefObject<Shown | null>, boolean] {
  const element = useRef<Shown>(null);
  const [isInView, setInView] = useState(false);
  useEffect(() => {
    if (!element.current || typeof IntersectionObserver === "undefined") return;
    const margin = `${ahead}px 0px`;
    const observer = new IntersectionObserver(
      (entries) => setInView(entries.at(-1)?.isIntersecting ?? false),
      // `rootMargin` doesn't apply to a list that scrolls inside an element.
      { rootMargin: margin, scrollMargin: margin } as IntersectionObserverInit,
    );
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [ahead]);
  return [element, isInView];
}
