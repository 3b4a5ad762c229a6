// What a row of tabs needs for the keyboard and for screen readers. How it looks is up to each row.
import type { KeyboardEvent } from "react";

type TabRowProps<Key extends string> = {
  tabs: readonly Key[];
  tab: Key;
  onSelect: (tab: Key) => void;
  idOf: (tab: Key) => string;
  /** The id of the panel that a tab shows. */
  panelOf: (tab: Key) => string;
};

/** `onKeyDown` belongs to the row, and `tabOf` answers the attributes of a tab's button. */
export function tabRow<Key extends string>({ tabs, tab, onSelect, idOf, panelOf }: TabRowProps<Key>) {
  /** Arrows, Home and End lead along the row. In Arabic it runs the other way. */
  function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
    // Alt and an arrow lead to the page before.
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    const onward = event.currentTarget.matches(":dir(rtl)") ? -1 : 1;
    const selected = tabs.indexOf(tab);
    const last = tabs.length - 1;
    const places: Record<string, number | undefined> = {
      ArrowRight: selected + onward,
      ArrowLeft: selected - onward,
      Home: 0,
      End: last,
    };
    const place = places[event.key];
    const next = place !== undefined && tabs[Math.min(last, Math.max(0, place))];
    if (!next) return;
    event.preventDefault();
    onSelect(next);
    document.getElementById(idOf(next))?.focus();
  }

  return {
    onKeyDown,
    tabOf: (key: Key) => ({
      type: "button" as const,
      role: "tab",
      id: idOf(key),
      "aria-selected": key === tab,
      "aria-controls": panelOf(key),
      tabIndex: key === tab ? 0 : -1,
      onClick: () => onSelect(key),
    }),
  };
}
