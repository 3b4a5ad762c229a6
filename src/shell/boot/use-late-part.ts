// Loads the code of what opens only after a press. The screen shows first.
import { useEffect, useRef, useState } from "react";
import { countRequest } from "../../data/requests/running-requests.ts";
import { whenIdle } from "./when-idle.ts";

/** Null until it has loaded. `onMissing` runs when it is needed and can't be loaded; the next press tries again. */
export function useLatePart<Part>(
  load: () => Promise<Part>,
  isNeeded: boolean,
  onMissing: () => void,
): Part | null {
  const [loaded, setLoaded] = useState<{ part: Part } | null>(null);
  const latest = useRef({ load, onMissing });
  latest.current = { load, onMissing };

  useEffect(() => {
    if (loaded) return;
    let isHere = true;
    const fetch = () =>
      // What isn't urgent waits for this code too: it may ask the clinic as soon as it is here.
      void countRequest(latest.current.load()).then(
        (part) => isHere && setLoaded({ part }),
        () => isHere && isNeeded && latest.current.onMissing(),
      );
    const callOff = isNeeded ? fetch() : whenIdle(fetch);
    return () => {
      isHere = false;
      callOff?.();
    };
  }, [loaded, isNeeded]);
  return loaded?.part ?? null;
}
