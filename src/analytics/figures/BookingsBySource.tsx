/*
 * Prints the website's share unrounded before a percent sign: 40 gives "40%".
 */
import type { AnalyticsReport } from "../../data/records/analytics.ts";

export function BookingsBySource({ websiteShare }: Pick<AnalyticsReport, "bySource" | "websiteShare">) {
  return <div>{websiteShare}%</div>;
}
