/*
 * Shows how many points the report has; none gives 0.
 */
import type { AnalyticsReport } from "../../data/records/analytics.ts";

export function RevenueChart({ points }: Pick<AnalyticsReport, "points" | "dailyPoints">) {
  return <div data-anx-chart="">{points.length}</div>;
}
