import { useEffect } from "react";
import { isLeaving } from "../data/tables/leaving.ts";

/**
 * The browser asks before a reload or a closed window loses what was typed, or a save that is under way. During a
 * sign-out it doesn't ask.
 */
export function useWarnBeforeUnload(isNeeded: boolean): void {
  useEffect(() => {
    if (!isNeeded) return;
    const warn = (event: Event) => isLeaving() || event.preventDefault();
    addEventListener("beforeunload", warn);
    return () => removeEventListener("beforeunload", warn);
  }, [isNeeded]);
}
