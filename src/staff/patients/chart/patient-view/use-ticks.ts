// Signs that something was saved. Each goes by itself after its time.
import { useCallback, useEffect, useRef, useState } from "react";

/**
 * Names of ticks are kept in state for the screen, and their timers in a ref, since a timer alone
 * needs no render.
 */
export function useTicks() {
  const [shown, setShown] = useState<readonly string[]>([]);
  const timers = useRef(new Map<string, ReturnType<typeof setTimeout>>());
  useEffect(() => {
    const running = timers.current;
    // Without this, timers would still fire after the panel has closed.
    return () => running.forEach(clearTimeout);
  }, []);

  const tick = useCallback((name: string, ms: number): void => {
    // A repeated tick starts its time anew. With 4000 ms, ticks at 0 and 3000 end at 7000; the
    // first timer would otherwise remove the sign at 4000. For a new name there is nothing to
    // clear.
    clearTimeout(timers.current.get(name));
    const end = () => setShown((all) => all.filter((other) => other !== name));
    timers.current.set(name, setTimeout(end, ms));
    // The name is taken out before it is added, so it stands in the list once.
    setShown((all) => [...all.filter((other) => other !== name), name]);
  }, []);

  return { isTicked: (name: string): boolean => shown.includes(name), tick };
}
