// Shares as a ring: each colour begins where the one before it ends.
import type { AnalyticsReport } from "../../../data/records/analytics.ts";

export function ringOf(shares: Pick<AnalyticsReport["bySource"][number], "color" | "pct">[]): string {
  let end = 0;
  const parts = shares.map(({ color, pct }) => `${color} ${end}% ${(end += pct)}%`);
  // Without any share, the last colour would fill the ring.
  return end > 0 ? `conic-gradient(${parts.join(", ")})` : "none";
}
