// Arrows, Home and End lead along a row of tabs.
import type { KeyboardEvent } from "react";

/** The tab that a pressed key leads to, if any. In Arabic the row runs the other way. */
export function tabForKey<Key>(
  event: KeyboardEvent<HTMLElement>,
  tabs: readonly Key[],
  tab: Key,
): Key | undefined {
  // Alt and an arrow lead to the page before.
  if (event.altKey || event.ctrlKey || event.metaKey) return undefined;
  const onward = event.currentTarget.matches(":dir(rtl)") ? -1 : 1;
  const last = tabs.length - 1;
  const selected = tabs.indexOf(tab);
  const places: Record<string, number | undefined> = {
    ArrowRight: selected + onward,
    ArrowLeft: selected - onward,
    Home: 0,
    End: last,
  };
  const place = places[event.key];
  return place === undefined ? undefined : tabs[Math.min(last, Math.max(0, place))];
}
