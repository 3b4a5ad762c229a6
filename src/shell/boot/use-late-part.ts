// Loads the code of what opens only after a press. The screen shows first.
import { useEffect, useRef, useState } from "react";
import { statusOf } from "../../data/requests/request-errors.ts";
import { countRequest } from "../../data/requests/running-requests.ts";
import { whenIdle } from "./when-idle.ts";

const NEXT_TRY_MS = 10_000;

/**
 * Null until it has loaded. When it can't be loaded, it is tried again by itself; but if it is needed, `onMissing` runs,
 * and the next press tries again. That helps only if the server still has the part. After an update of the app it hasn't:
 * `isOldPage` is true then, and people have to load the page anew.
 */
export function useLatePart<Part>(
  load: () => Promise<Part>,
  isNeeded: boolean,
  onMissing: (isOldPage: boolean) => void,
): Part | null {
  const [loaded, setLoaded] = useState<{ part: Part } | null>(null);
  const latest = useRef({ load, onMissing });
  latest.current = { load, onMissing };

  useEffect(() => {
    if (loaded) return;
    let isHere = true;
    let nextTry: ReturnType<typeof setTimeout> | undefined;
    const onFailed = (error: unknown) => {
      if (!isHere) return;
      if (isNeeded) latest.current.onMissing(statusOf(error) === 404);
      else nextTry = setTimeout(fetch, NEXT_TRY_MS);
    };
    const fetch = () =>
      // What isn't urgent waits for this code too: it may ask the clinic as soon as it is here.
      void countRequest(latest.current.load()).then((part) => isHere && setLoaded({ part }), onFailed);
    const callOff = isNeeded ? fetch() : whenIdle(fetch);
    return () => {
      isHere = false;
      clearTimeout(nextTry);
      callOff?.();
    };
  }, [loaded, isNeeded]);
  return loaded?.part ?? null;
}
