// The clinic's figures for a period, and from each figure a way to the people behind it.
import { ScreenHead } from "../staff-kit/ScreenHead.tsx";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { useStaff } from "../workspace/staff-context.tsx";
import { AnalyticsCard } from "./AnalyticsCard.tsx";
import { PatientBilling } from "./billing/PatientBilling.tsx";
import { usePatientBilling } from "./billing/use-patient-billing.ts";
import { BookingsBySource } from "./figures/BookingsBySource.tsx";
import { BreakdownCard } from "./figures/BreakdownCard.tsx";
import { KpiTiles } from "./figures/KpiTiles.tsx";
import { RevenueChart } from "./figures/RevenueChart.tsx";
import { MissedVisits } from "./misses/MissedVisits.tsx";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

/**
 * Reads the clinic's report once and hands each card its own part of it, so the figures on the
 * page come from one answer. The billing section has a state of its own, which this page holds and
 * passes down.
 */
export function AnalyticsPage() {
  const { t: shared } = useStaff();
  const t = useAnalyticsTexts();
  // Names the same range, "6m", as the billing question below. If only one of them changes, the
  // page speaks of two different periods.
  const read = useClinicRead("getAnalyticsBundle", { range: "6m", procdrug: "all", chief: "all" });
  // Has to stand above the early return: React needs the same hooks in the same order at each
  // render, also while there is no report yet.
  const billing = usePatientBilling({ range: "6m" });
  const report = read.last?.analytics;
  // Without a report nothing is drawn, not even the heading.
  if (!report) return null;
  return (
    <div style={{ display: "grid", gap: 16 }}>
      <div data-screen-section="head">
        <ScreenHead eyebrow={shared.anTitle} title={t.anHeadline} lede={t.anLede} />
      </div>
      <KpiTiles kpis={report.kpis} />
      <AnalyticsCard title={t.anRevOverTime} sub={t.anRevOverSub}>
        <RevenueChart points={report.points} dailyPoints={report.dailyPoints} />
      </AnalyticsCard>
      <AnalyticsCard title={t.anBookingSource} sub={t.anBookingSourceSub}>
        <BookingsBySource bySource={report.bySource} websiteShare={report.websiteShare} />
      </AnalyticsCard>
      <BreakdownCard title={t.anByProcedure} rows={report.byProcedure} />
      <BreakdownCard title={t.anByTreatment} rows={report.byChief} />
      <MissedVisits misses={report.misses} />
      <PatientBilling billing={billing} onRetry={read.retry} />
    </div>
  );
}
