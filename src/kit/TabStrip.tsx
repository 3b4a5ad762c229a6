// A row of tabs of equal width, for the arrow keys too. A highlight slides under the one that is shown.
import type { ButtonHTMLAttributes, CSSProperties } from "react";
import styles from "./TabStrip.module.css";
import { tabRow } from "./tab-row.ts";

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
  const { onKeyDown, tabOf } = tabRow({ tabs, tab, onSelect, idOf, panelOf: () => panelId });

  return (
    <div className={styles.strip} {...marks}>
      <div
        role="tablist"
        onKeyDown={onKeyDown}
        aria-label={ariaLabel}
        className={styles.tabs}
        style={{ "--count": tabs.length, "--selected": tabs.indexOf(tab) } as CSSProperties}
      >
        <span className={styles.thumb} aria-hidden="true" data-tab-thumb="" />
        {tabs.map((key) => (
          <button
            key={key}
            {...tabOf(key)}
            className={styles.tab}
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
