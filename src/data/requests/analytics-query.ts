/*
 * Turns a filter into query text in a fixed order of names, in which missing and empty values
 * leave no trace.
 */
import type { AnalyticsFilter } from "../records/analytics-filter.ts";

/** "?…" for the analytics requests, or "" when nothing narrows them. */
export function analyticsQuery(filter?: AnalyticsFilter | null): string {
  const { months, range, procdrug, chief, clinician, patient, paymentStatus } = filter ?? {};
  // Months displace the range, so "3m" with two months sends only the months. An empty list has
  // length 0 and lets the range through.
  const chosen = {
    ...(months?.length ? { months: months.join(",") } : { range }),
    procdrug,
    chief,
    clinician,
    patient,
    paymentStatus: paymentStatus === "all" ? "" : paymentStatus,
  };
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(chosen)) if (value) query.set(name, value);
  const text = query.toString();
  return text && `?${text}`;
}
