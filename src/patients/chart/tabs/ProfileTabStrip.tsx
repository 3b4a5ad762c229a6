import { CHART_TABS, type ChartTab } from "./section-keys.ts";

type ProfileTabStripProps = {
  tab: ChartTab;
  onSelect: (tab: ChartTab) => void;
  labels: Record<ChartTab, string>;
  /** The id of the panel that the tabs change. */
  panelId: string;
  ariaLabel: string;
};

export function ProfileTabStrip({ tab, onSelect, labels, panelId, ariaLabel }: ProfileTabStripProps) {
  return (
    <div role="tablist" aria-label={ariaLabel}>
      {CHART_TABS.map((key) => (
        <button
          key={key}
          type="button"
          role="tab"
          id={`profile-tab-${key}`}
          aria-selected={key === tab}
          aria-controls={panelId}
          onClick={() => onSelect(key)}
        >
          {labels[key]}
        </button>
      ))}
    </div>
  );
}
