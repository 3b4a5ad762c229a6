// A row of tabs of equal width, for the arrow keys too. A highlight slides under the one that is shown.
import type { ButtonHTMLAttributes, CSSProperties, KeyboardEvent } from "react";
import styles from "./TabStrip.module.css";
import { tabForKey } from "./tab-keys.ts";

type TabStripProps<Key extends string> = {
  tabs: readonly Key[];
  tab: Key;
  onSelect: (tab: Key) => void;
  labels: Record<Key, string>;
  idOf: (tab: Key) => string;
  /** The id of the panel that the tabs change. */
  panelId: string;
  ariaLabel: string;
  /** Marks and other attributes of a tab's button. */
  marksOf: (tab: Key) => ButtonHTMLAttributes<HTMLButtonElement> & Record<`data-${string}`, string>;
  [mark: `data-${string}`]: string;
};

export function TabStrip<Key extends string>(props: TabStripProps<Key>) {
  const { tabs, tab, onSelect, labels, idOf, panelId, ariaLabel, marksOf, ...marks } = props;
  const selected = tabs.indexOf(tab);

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>): void {
    const next = tabForKey(event, tabs, tab);
    if (next === undefined) return;
    event.preventDefault();
    onSelect(next);
    document.getElementById(idOf(next))?.focus();
  }

  return (
    <div className={styles.strip} {...marks}>
      <div
        role="tablist"
        aria-label={ariaLabel}
        className={styles.tabs}
        style={{ "--count": tabs.length, "--selected": selected } as CSSProperties}
        onKeyDown={onKeyDown}
      >
        <span className={styles.thumb} aria-hidden="true" data-tab-thumb="" />
        {tabs.map((key) => (
          <button
            key={key}
            type="button"
            role="tab"
            id={idOf(key)}
            className={styles.tab}
            aria-selected={key === tab}
            aria-controls={panelId}
            tabIndex={key === tab ? 0 : -1}
            onClick={() => onSelect(key)}
            data-selected={key === tab ? "1" : undefined}
            {...marksOf(key)}
          >
            <span>{labels[key]}</span>
          </button>
        ))}
      </div>
    </div>
  );
}
