// The clinic's figures.
import type { AnalyticsReport } from "../../records/analytics.ts";
import type { AnalyticsFilter } from "../../records/analytics-filter.ts";
import type { Payment } from "../../records/billing.ts";
import type { StorageUsage } from "../../records/media.ts";
import type { Id, Iso, StaffMember } from "../../records/session.ts";
import { analyticsQuery } from "../../requests/analytics-query.ts";
import { plain } from "./method.ts";

export type AnalyticsBundle = { staff: StaffMember[]; analytics: AnalyticsReport; storage: StorageUsage };

/** Whole dinars, newest first. */
export type PatientLedger = {
  overallTotals: { totalChargedIqd: number; totalPaidIqd: number; outstandingIqd: number };
  charges: {
    id: Id;
    createdAt: Iso;
    grossIqd: number;
    paidIqd: number;
    balanceIqd: number;
    /** "discount" and "write_off" take off the sum. */
    items: {
      id: Id;
      kind: string;
      description: string;
      descriptionAr: string;
      qty: number;
      lineTotalIqd: number;
    }[];
  }[];
  payments: {
    id: Id;
    recordedAt: Iso;
    direction: Payment["kind"];
    method: Payment["method"];
    amountIqd: number;
  }[];
};

export type BilledItem = {
  kind: "drug" | "service";
  catalogId: string;
  name: string;
  nameAr: string;
  revenueIqd: number;
  volume: number;
  avgPriceIqd: number;
  chargeCount: number;
};

/**
 * Makes the path function that `plain` calls with the method's arguments. The filter has to end up
 * in the address, because a GET is sent without a body: `under("/analytics")` called with a filter
 * gives "/analytics" followed by what `analyticsQuery` makes of it.
 */
const under = (path: string) => (filter?: AnalyticsFilter) => path + analyticsQuery(filter);

/**
 * All of these are reads without options, so calls whose filters give the same address share one
 * running request. A new filter field must therefore show in the address, or two callers with
 * different filters could get the same figures. No `pick` is given: each answer is passed on
 * whole, and its type is a promise by the server that nothing here checks.
 */
export const analyticsMethods = {
  getAnalytics: plain<[filter?: AnalyticsFilter], AnalyticsReport>("GET", under("/analytics")),
  getAnalyticsBundle: plain<[filter?: AnalyticsFilter], AnalyticsBundle>("GET", under("/analytics/bundle")),
  getPatientBillingLedger: plain<[filter: AnalyticsFilter & { patient: Id }], PatientLedger>(
    "GET",
    under("/analytics/billing/patient"),
  ),
  /** Largest revenue first. */
  getBillingItemAggregate: plain<[filter?: AnalyticsFilter], BilledItem[]>(
    "GET",
    under("/analytics/billing/items"),
  ),
};
