// A chart opens at its top, or where it was left with something half typed.
import { useLayoutEffect } from "react";
import { useDraftPlace } from "../../workspace/drafts.tsx";
import { profileScrollTo } from "../profile-scroll.ts";

/** Sections above may still grow or shrink for a while, so the place is set again and again. */
const TRY_MS = 100;
const TRIES = 42;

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
  let tries = 0;
  const attempt = () => {
    if (stop.signal.aborted) return;
    profileScrollTo(place);
    if (++tries < TRIES) setTimeout(attempt, TRY_MS);
    else stop.abort();
  };
  const options = { capture: true, passive: true, signal: stop.signal };
  for (const input of ["wheel", "touchstart", "keydown", "pointerdown"]) {
    window.addEventListener(input, () => stop.abort(), options);
  }
  requestAnimationFrame(attempt);
  return () => stop.abort();
}
