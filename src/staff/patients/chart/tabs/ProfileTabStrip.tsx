// The row of the chart's tabs.

import { TabStrip } from "../../../../kit/TabStrip.tsx";
import { CHART_TABS, type ChartTab } from "./section-keys.ts";

type ProfileTabStripProps = {
  tab: ChartTab;
  onSelect: (tab: ChartTab) => void;
  labels: Record<ChartTab, string>;
  /** The id of the panel that the tabs change. */
  panelId: string;
  ariaLabel: string;
  /** What to know of a tab before it is opened. */
  notices?: Partial<Record<ChartTab, string>>;
};

export const idOfTab = (tab: ChartTab) => `profile-tab-${tab}`;

export const ProfileTabStrip = ({ notices, ...props }: ProfileTabStripProps) => (
  <TabStrip
    {...props}
    tabs={CHART_TABS}
    idOf={idOfTab}
    marksOf={(tab) => ({
      "data-role": "profile-tab",
      "data-tab": tab,
      ...(notices?.[tab] && { "data-notice": "", title: notices[tab] }),
    })}
    data-role="profile-tabstrip"
    data-row=""
  />
);
