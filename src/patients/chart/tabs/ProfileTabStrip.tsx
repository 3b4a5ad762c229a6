// The row of the chart's tabs. A highlight slides under the one that is shown.
import type { CSSProperties, KeyboardEvent } from "react";
import styles from "./ProfileTabStrip.module.css";
import { CHART_TABS, type ChartTab } from "./section-keys.ts";

type ProfileTabStripProps = {
  tab: ChartTab;
  onSelect: (tab: ChartTab) => void;
  labels: Record<ChartTab, string>;
  /** The id of the panel that the tabs change. */
  panelId: string;
  ariaLabel: string;
};

/**
 * The tab buttons take their id from here and onKeyDown looks the next button up by it, so both
 * must go through this function.
 */
export const idOfTab = (tab: ChartTab) => `profile-tab-${tab}`;

export function ProfileTabStrip({ tab, onSelect, labels, panelId, ariaLabel }: ProfileTabStripProps) {
  // A position in CHART_TABS. The arrow keys count from it, and the stylesheet gets it as
  // --selected.
  const selected = CHART_TABS.indexOf(tab);

  function onKeyDown(event: KeyboardEvent<HTMLDivElement>): void {
    // Alt and an arrow lead to the page before.
    if (event.altKey || event.ctrlKey || event.metaKey) return;
    // In a right-to-left layout the next tab lies to the left. With tab 2 selected, ArrowRight
    // then leads to 2 + -1 = 1 and ArrowLeft to 3.
    const onward = event.currentTarget.matches(":dir(rtl)") ? -1 : 1;
    const last = CHART_TABS.length - 1;
    const places: Record<string, number | undefined> = {
      ArrowRight: selected + onward,
      ArrowLeft: selected - onward,
      Home: 0,
      End: last,
    };
    const place = places[event.key];
    // The ends hold instead of wrapping round: with four tabs, ArrowRight on tab 3 asks for 4 and
    // gets 3 again. A key without an entry in places gives false, and the handler leaves it alone.
    const next = place !== undefined && CHART_TABS[Math.min(last, Math.max(0, place))];
    if (!next) return;
    // Only keys that are handled here get this far, so the others keep what they do in the
    // browser. Without it Home and End could scroll the page as well.
    event.preventDefault();
    onSelect(next);
    // Every tab's button is rendered whichever is selected, so it can be focused before the new
    // selection is drawn. A tabIndex of -1 doesn't prevent that.
    document.getElementById(idOfTab(next))?.focus();
  }

  return (
    <div className={styles.strip} data-role="profile-tabstrip">
      <div
        role="tablist"
        aria-label={ariaLabel}
        className={styles.tabs}
        style={{ "--count": CHART_TABS.length, "--selected": selected } as CSSProperties}
        onKeyDown={onKeyDown}
      >
        <span className={styles.thumb} aria-hidden="true" data-role="profile-tab-thumb" />
        {CHART_TABS.map((key) => (
          <button
            key={key}
            type="button"
            role="tab"
            id={idOfTab(key)}
            className={styles.tab}
            aria-selected={key === tab}
            aria-controls={panelId}
            tabIndex={key === tab ? 0 : -1}
            onClick={() => onSelect(key)}
            data-role="profile-tab"
            data-tab={key}
            data-selected={key === tab ? "1" : undefined}
          >
            <span>{labels[key]}</span>
          </button>
        ))}
      </div>
    </div>
  );
}
