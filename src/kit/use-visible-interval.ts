// Repeats something while the page is visible. If a run was due while the page was hidden or the device slept, it follows
// at once.
import { useEffect, useRef } from "react";
import { onWake } from "./on-wake.ts";

export function useVisibleInterval(run: () => void, intervalMs: number): void {
  const latest = useRef(run);
  latest.current = run;
  useEffect(() => everyWhileVisible(() => latest.current(), intervalMs), [intervalMs]);
}

/** Returns the function that ends it. */
export function everyWhileVisible(run: () => void, intervalMs: number): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Of the device's clock, because `performance.now()` may stand still while the device sleeps.
  let due = Date.now() + intervalMs;
  const wait = () => {
    clearTimeout(timer);
    if (document.hidden) return;
    // That clock may be set back, but nothing waits longer than one interval.
    due = Math.min(due, Date.now() + intervalMs);
    timer = setTimeout(
      () => {
        due = Date.now() + intervalMs;
        wait();
        run();
      },
      Math.max(0, due - Date.now()),
    );
  };
  wait();
  const stopWaking = onWake(wait);
  document.addEventListener("visibilitychange", wait);
  return () => {
    clearTimeout(timer);
    stopWaking();
    document.removeEventListener("visibilitychange", wait);
  };
}
