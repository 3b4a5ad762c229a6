// A chart opens at its top, or where it was left with something half typed.
import { useLayoutEffect } from "react";
import { useDraftPlace } from "../../workspace/drafts.tsx";
import { profileScrollTo, profileScrollTop } from "../profile-scroll.ts";

const TRY_MS = 100;
const TRIES = 42;
/** Sections above may still grow, so the place has to hold for this many tries. */
const STEADY = 3;

export function useOpeningScroll(): void {
  const place = useDraftPlace();
  useLayoutEffect(() => {
    profileScrollTo(0);
    if (place) return scrollBackTo(place);
  }, [place]);
}

/** Ends as soon as the person scrolls, taps or types. */
function scrollBackTo(place: number): () => void {
  const stop = new AbortController();
  let [tries, steady] = [0, 0];
  const attempt = () => {
    if (stop.signal.aborted) return;
    steady = profileScrollTop() >= place - 1 ? steady + 1 : 0;
    profileScrollTo(place);
    if (steady < STEADY && ++tries < TRIES) setTimeout(attempt, TRY_MS);
    else stop.abort();
  };
  const options = { capture: true, passive: true, signal: stop.signal };
  for (const input of ["wheel", "touchstart", "keydown", "pointerdown"]) {
    window.addEventListener(input, () => stop.abort(), options);
  }
  requestAnimationFrame(attempt);
  return () => stop.abort();
}
