import { type RefCallback, useCallback, useState } from "react";

/**
 * Whether the element is in view, or no further from it than `ahead` pixels. It may come later than the component. When it
 * goes, the last answer stays.
 */
export function useInView<Shown extends Element>(ahead: number): [RefCallback<Shown>, boolean] {
  const [isInView, setInView] = useState(false);
  const watch = useCallback(
    (element: Shown | null) => {
      if (!element || typeof IntersectionObserver === "undefined") return;
      const margin = `${ahead}px 0px`;
      const observer = new IntersectionObserver(
        (entries) => setInView(entries.at(-1)?.isIntersecting ?? false),
        // `rootMargin` doesn't apply to a list that scrolls inside an element.
        { rootMargin: margin, scrollMargin: margin } as IntersectionObserverInit,
      );
      observer.observe(element);
      return () => observer.disconnect();
    },
    [ahead],
  );
  return [watch, isInView];
}
