/*
 * Shows the number of missed visits in a card. An empty list still shows 0, because React renders
 * the number zero, unlike null or false.
 */
import type { AnalyticsReport } from "../../data/records/analytics.ts";
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";

export function MissedVisits({ misses }: Pick<AnalyticsReport, "misses">) {
  const t = useAnalyticsTexts();
  return (
    <AnalyticsCard
      title={t.anxMissesTitle}
      sub={t.anxMissesSub}
      data-screen-section="misses"
      data-anx-misses=""
    >
      {misses.length}
    </AnalyticsCard>
  );
}
