/*
 * Puts the number of rows into a card whose title the caller chooses, while the subtitle is the
 * same for each breakdown.
 */
import type { Share } from "../../data/records/analytics.ts";
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";

type BreakdownCardProps = { title: string; rows: Share[] };

export function BreakdownCard({ title, rows }: BreakdownCardProps) {
  const t = useAnalyticsTexts();
  return (
    <AnalyticsCard title={title} sub={t.anShareOf}>
      {rows.length}
    </AnalyticsCard>
  );
}
