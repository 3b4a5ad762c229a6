// Repeats something while the page is visible. If a run was due while the page was hidden, it follows as soon as the
// page is visible again.
import { useEffect, useRef } from "react";

export function useVisibleInterval(run: () => void, intervalMs: number): void {
  const latest = useRef(run);
  latest.current = run;
  useEffect(() => everyWhileVisible(() => latest.current(), intervalMs), [intervalMs]);
}

/** Returns the function that ends it. */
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
