// How large the window is, in the steps at which screens change their layout. All components share one measurement, and
// render again only when the step changes.
import { useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";

export type PhoneTier = { isPhone: boolean; isWide: boolean; isXwide: boolean; isLow: boolean };

/**
 * A phone that is held sideways, or a page that is shown much larger. Not a phone that is held upright, where the keyboard
 * takes the height away: there the layout must not change under what somebody types.
 */
const LOW = "(max-height: 399.9px) and (pointer: fine), (max-height: 399.9px) and (min-aspect-ratio: 3/2)";

let tier: PhoneTier = { isPhone: false, isWide: true, isXwide: true, isLow: false };
let isFollowing = false;
const subscribers = new Set<(next: PhoneTier) => void>();

export function usePhoneTier(): PhoneTier {
  const [shown, setShown] = useState(tier);
  // Before the browser paints, so that no screen shows the layout of another step for a moment.
  useLayoutEffect(() => {
    subscribers.add(setShown);
    if (!isFollowing) window.addEventListener("resize", follow);
    isFollowing = true;
    measure();
    setShown(tier);
    return () => void subscribers.delete(setShown);
  }, []);
  return shown;
}

/** Renders at once, in the same frame in which the style sheets change. */
const follow = () => flushSync(measure);

function measure(): void {
  const width = window.innerWidth;
  const isLow = window.matchMedia(LOW).matches;
  const next: PhoneTier = { isPhone: width <= 480, isWide: width >= 900, isXwide: width >= 1240, isLow };
  if ((Object.keys(next) as (keyof PhoneTier)[]).every((step) => next[step] === tier[step])) return;
  tier = next;
  document.documentElement.toggleAttribute("data-phone", next.isPhone);
  document.documentElement.toggleAttribute("data-low", isLow);
  for (const notify of subscribers) notify(next);
}
