// Whether a row that scrolls sideways goes on beyond its end, on the left or on the right.
import { useCallback, useLayoutEffect, useRef, useState } from "react";

const NEAR_END = 8;

/** `count` is the number of things in the row. */
export function useStripEdge(count: number) {
  const row = useRef<HTMLUListElement>(null);
  const [edge, setEdge] = useState<"more" | "end">("end");
  const follow = useCallback(() => {
    if (!row.current) return;
    const { scrollWidth, clientWidth, scrollLeft } = row.current;
    // From right to left, the offset is negative.
    setEdge(scrollWidth - clientWidth - Math.abs(scrollLeft) > NEAR_END ? "more" : "end");
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row may exist only once there is something in it
  useLayoutEffect(() => {
    if (!row.current) return;
    const sizes = new ResizeObserver(follow);
    sizes.observe(row.current);
    follow();
    return () => sizes.disconnect();
  }, [follow, count]);
  return { row, edge, follow };
}
