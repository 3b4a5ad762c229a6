// The clinic's figures.
import type {
  AnalyticsBundle,
  AnalyticsReport,
  BillingItemAggregate,
  PatientBillingLedger,
} from "../../records/analytics.ts";
import type { AnalyticsFilter } from "../../records/analytics-filter.ts";
import type { Id } from "../../records/session.ts";
import { analyticsQuery } from "../../requests/analytics-query.ts";
import { plain } from "./method.ts";

/**
 * Gives back a path function, which `toMethod` calls with the method's own arguments, so the
 * filter is read anew at each request. The query is appended as it comes, with nothing put in
 * between.
 */
const under = (path: string) => (filter?: AnalyticsFilter) => path + analyticsQuery(filter);

/**
 * As these paths are functions, no {…} is filled in: the ledger's patient travels inside the
 * filter too.
 */
export const analyticsMethods = {
  getAnalytics: plain<[filter?: AnalyticsFilter], AnalyticsReport>("GET", under("/analytics")),
  getAnalyticsBundle: plain<[filter?: AnalyticsFilter], AnalyticsBundle>("GET", under("/analytics/bundle")),
  getPatientBillingLedger: plain<[filter: AnalyticsFilter & { patient: Id }], PatientBillingLedger>(
    "GET",
    under("/analytics/billing/patient"),
  ),
  /** Largest revenue first. */
  getBillingItemAggregate: plain<[filter?: AnalyticsFilter], BillingItemAggregate[]>(
    "GET",
    under("/analytics/billing/items"),
  ),
};
