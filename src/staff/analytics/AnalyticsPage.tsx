// The clinic's figures for a period, and from each figure a way to the people behind it.
import { memo, useState } from "react";
import type { AnalyticsBundle } from "../../data/records/analytics.ts";
import { ReadFailure } from "../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../workspace/reads/use-read.ts";
import { AnalyticsCard } from "./AnalyticsCard.tsx";
import { AnalyticsHead } from "./AnalyticsHead.tsx";
import styles from "./AnalyticsPage.module.css";
import { AnalyticsSkeleton } from "./AnalyticsSkeleton.tsx";
import { PatientBilling } from "./billing/PatientBilling.tsx";
import { usePatientBilling } from "./billing/use-patient-billing.ts";
import { BookingsBySource } from "./figures/BookingsBySource.tsx";
import { BreakdownCard } from "./figures/BreakdownCard.tsx";
import { KpiTiles } from "./figures/KpiTiles.tsx";
import { RevenueChart } from "./figures/RevenueChart.tsx";
import { FilterCard } from "./filters/FilterCard.tsx";
import { billingQuestion, reportQuestion, useFilters } from "./filters/use-filters.ts";
import { LoadFailure } from "./LoadFailure.tsx";
import { MissedVisits } from "./misses/MissedVisits.tsx";
import { OpenLists } from "./ShortList.tsx";
import { StorageCard } from "./StorageCard.tsx";
import { useAnalyticsTexts } from "./use-analytics-texts.ts";

/**
 * Shows one of three things: the failure, the skeleton or the figures. All hooks run before the
 * early returns, as React needs the same hooks on each draw. This also lets the billing be read
 * without waiting for the report.
 */
export function AnalyticsPage() {
  const filters = useFilters();
  const read = useClinicRead("getAnalyticsBundle", reportQuestion(filters));
  const billing = usePatientBilling(billingQuestion(filters));
  // The set is made once and changed in place by the lists. As it stays the same object, opening a
  // list doesn't redraw everything that uses the context.
  const [openLists] = useState(() => new Set<string>());

  // Both reads are started again, whichever of them failed, since the full-page failure and the
  // billing section share this one function.
  const retry = () => {
    read.retry();
    billing.retry();
  };

  // `last` may still answer an earlier question, while `value` answers the present one. After a
  // change from 6 to 12 months the old figures stay until the new ones arrive. If that read fails
  // there is no `value`, and the failure below replaces them, so that old figures don't pass for
  // the new period.
  const bundle = read.last;
  // What answers the present question stays when it could not be read again.
  if (read.failure && !read.value) return <LoadFailure onRetry={retry} />;
  // Reached without a bundle only while the first answer is awaited, because a failure without a
  // value has returned above.
  if (!bundle) return <AnalyticsSkeleton />;
  return (
    <div className={styles.screen}>
      <AnalyticsHead data-screen-section="head" />
      <FilterCard filters={filters} bundle={bundle} />
      <ReadFailure reads={[read]} mark="data-an-old" />
      <OpenLists value={openLists}>
        <Figures {...bundle} />
      </OpenLists>
      <PatientBilling billing={billing} hasComplaint={filters.chief !== "all"} onRetry={retry} />
    </div>
  );
}

/** It is drawn again only for other figures, not when a filter is chosen or the billing has been read. */
const Figures = memo(function Figures({ analytics: report, storage }: AnalyticsBundle) {
  // The bundle is spread into props, so memo compares its fields one by one. Passing the filters
  // in here would undo that, as each choice would draw the charts again.
  const t = useAnalyticsTexts();
  return (
    <>
      <KpiTiles kpis={report.kpis} lastMonth={report.points.at(-1)?.key} />
      <StorageCard usedBytes={storage.usedBytes} />
      <div className={styles.charts} data-screen-section="charts">
        <AnalyticsCard title={t.anRevOverTime} sub={t.anRevOverSub}>
          <RevenueChart points={report.points} dailyPoints={report.dailyPoints} />
        </AnalyticsCard>
        <AnalyticsCard title={t.anBookingSource} sub={t.anBookingSourceSub}>
          <BookingsBySource bySource={report.bySource} websiteShare={report.websiteShare} />
        </AnalyticsCard>
      </div>
      <div className={styles.breakdowns} data-screen-section="breakdowns">
        <BreakdownCard title={t.anByProcedure} rows={report.byProcedure} />
        <BreakdownCard title={t.anByTreatment} rows={report.byChief} />
      </div>
      <MissedVisits misses={report.misses} />
    </>
  );
});
