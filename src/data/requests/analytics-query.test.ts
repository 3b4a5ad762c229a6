/*
 * Checks the query text that a filter becomes: which values are left out, that months win over a
 * range, and that the order of the names follows the builder, not the filter object.
 */
import { expect, test } from "vitest";
import type { AnalyticsFilter } from "../records/analytics-filter.ts";
import { analyticsQuery } from "./analytics-query.ts";

test.each<[AnalyticsFilter | undefined, string]>([
  [undefined, ""],
  [{ paymentStatus: "all", months: [], patient: "" }, ""],
  [{ range: "3m", months: ["2025-01", "2025-03"] }, "?months=2025-01%2C2025-03"],
  [
    {
      paymentStatus: "paid",
      patient: "p1",
      clinician: "shared",
      chief: "ألم",
      procdrug: "Crown & post",
      range: "ytd",
    },
    "?range=ytd&procdrug=Crown+%26+post&chief=%D8%A3%D9%84%D9%85&clinician=shared&patient=p1&paymentStatus=paid",
  ],
])("%j is asked as %j", (filter, query) => {
  expect(analyticsQuery(filter)).toBe(query);
});
