// How wide the window is, in the steps at which screens change their layout. All users share one measurement and
// one listener, and hear only of a change of step.
import { useLayoutEffect, useState } from "react";
import { flushSync } from "react-dom";

export type PhoneTier = { isPhone: boolean; isWide: boolean; isXwide: boolean };

let tier: PhoneTier = { isPhone: false, isWide: true, isXwide: true };
let isFollowing = false;
const subscribers = new Set<(next: PhoneTier) => void>();

export function usePhoneTier(): PhoneTier {
  const [shown, setShown] = useState(tier);
  // Before the browser paints, so that no screen flashes up in another step's layout.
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

/** In the same frame as the style sheets, which know the new width already. */
const follow = () => flushSync(measure);

function measure(): void {
  const width = window.innerWidth;
  const next = { isPhone: width <= 480, isWide: width >= 900, isXwide: width >= 1240 };
  if (next.isPhone === tier.isPhone && next.isWide === tier.isWide && next.isXwide === tier.isXwide) return;
  tier = next;
  document.documentElement.toggleAttribute("data-phone", next.isPhone);
  for (const notify of subscribers) notify(next);
}
