/*
 * Shows the revenue value of the report as it comes, unformatted.
 */
import type { AnalyticsReport } from "../../data/records/analytics.ts";

export function KpiTiles({ kpis }: Pick<AnalyticsReport, "kpis">) {
  return <div data-screen-section="kpis">{kpis.revenue.value}</div>;
}
