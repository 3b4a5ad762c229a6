// A chart opens at its top, or where it was left with something half typed.
import { useLayoutEffect } from "react";
import { touches } from "../../../kit/touches.ts";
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

function scrollBackTo(place: number): () => void {
  const before = touches();
  let tries = 0;
  const trying = setInterval(attempt, TRY_MS);
  function attempt(): void {
    if (touches() !== before || ++tries > TRIES) clearInterval(trying);
    else profileScrollTo(place);
  }
  requestAnimationFrame(attempt);
  return () => clearInterval(trying);
}
