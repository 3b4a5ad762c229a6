// Does something again and again while the page is visible. When it was hidden for longer than the interval, it is
// done as soon as somebody looks.
import { useEffect, useRef } from "react";

export function useVisibleInterval(run: () => void, intervalMs: number): void {
  const latest = useRef(run);
  latest.current = run;
  useEffect(() => everyWhileVisible(() => latest.current(), intervalMs), [intervalMs]);
}

/** Answers the function that ends it. */
export function everyWhileVisible(run: () => void, intervalMs: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let due = performance.now() + intervalMs;
  const wait = () => {
    clearTimeout(timer);
    if (document.hidden) return;
    timer = setTimeout(
      () => {
        due = performance.now() + intervalMs;
        wait();
        run();
      },
      Math.max(0, due - performance.now()),
    );
  };
  wait();
  document.addEventListener("visibilitychange", wait);
  return () => {
    clearTimeout(timer);
    document.removeEventListener("visibilitychange", wait);
  };
}
