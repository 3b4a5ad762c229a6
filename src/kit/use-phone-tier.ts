// How wide the window is, in the steps at which screens change their layout. All components share one measurement, and
// render again only when the step changes.
import { useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";

export type PhoneTier = { isPhone: boolean; isWide: boolean; isXwide: boolean };

let tier: PhoneTier = { isPhone: false, isWide: true, isXwide: true };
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
  const next = { isPhone: width <= 480, isWide: width >= 900, isXwide: width >= 1240 };
  if (next.isPhone === tier.isPhone && next.isWide === tier.isWide && next.isXwide === tier.isXwide) return;
  tier = next;
  document.documentElement.toggleAttribute("data-phone", next.isPhone);
  for (const notify of subscribers) notify(next);
}
