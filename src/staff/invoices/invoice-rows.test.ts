import { expect, test } from "vitest";
import {
  type InvoicePage,
  type InvoiceRow,
  invoiceRowStatus,
  needsAttention,
  summariseInvoiceRows,
  summaryOfPage,
  withSums,
} from "./invoice-rows.ts";
import { periodStart } from "./period.ts";

test.each([
  [0, 0, 0, "empty", true],
  [0, 0, 5_000, "partial", false],
  [2, 0, 0, "empty", true], // lines that cost nothing
  [2, 0, 5_000, "partial", false],
  [2, 50_000, 0, "unpaid", true],
  [2, 50_000, 49_999, "partial", false],
  [2, 50_000, 50_000, "paid", false],
  [2, 50_000, 50_001, "overpaid", false],
])("%i lines for %i dinars, of which %i are paid: %s", (lineCount, totalIqd, paidIqd, status, isUrgent) => {
  const sums = { lineCount, totalIqd, paidIqd };
  expect(invoiceRowStatus(sums)).toBe(status);
  expect(needsAttention(sums)).toBe(isUrgent);
});

// 2025-03-08 is a Saturday, on which the clinic's week begins.
test.each([
  ["today", "2025-03-09", "2025-03-09"],
  ["week", "2025-03-08", "2025-03-08"],
  ["week", "2025-03-09", "2025-03-08"],
  ["week", "2025-03-07", "2025-03-01"],
  ["month", "2025-03-31", "2025-03-01"],
  ["all", "2025-03-09", undefined],
] as const)("%s, asked on %s, begins on %s", (period, today, start) => {
  expect(periodStart(period, today)).toBe(start);
});

const row = (visitId: string, patientId: string, totalIqd: number, paidIqd: number): InvoiceRow => ({
  ...{ visitId, patientId, patientName: "سارة علي", invoiceNo: 1, dateISO: "2025-03-09T09:00:00Z" },
  ...{ lineCount: 1, totalIqd, paidIqd, remainingIqd: totalIqd - paidIqd },
});
const page: InvoicePage = {
  invoices: [row("v1", "p1", 50_250, 0), row("v2", "p1", 40_000, 40_000), row("v3", "p2", 10_000, 0)],
  filteredTotalIqd: 9_000_000,
  matched: 312,
};

test("the page's total and count are those of all that match, and chosen rows have their own", () => {
  const rest = { attentionCount: 2, patientCount: 2 };
  expect(summaryOfPage(page)).toEqual({ totalIqd: 9_000_000, count: 312, ...rest });
  const urgent = page.invoices.filter(needsAttention);
  expect(summariseInvoiceRows(urgent)).toEqual({ totalIqd: 60_250, count: 2, ...rest });
});

test("an invoice with other sums changes its row and the total, once", () => {
  const now = row("v1", "p1", 60_250, 60_250);
  const changed = withSums(page, now);
  expect(changed.invoices[0]).toEqual(now);
  expect(changed.filteredTotalIqd).toBe(9_010_000);
  expect(withSums(changed, now)).toEqual(changed);
});
