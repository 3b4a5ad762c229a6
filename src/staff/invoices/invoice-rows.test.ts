/*
 * Checks how an invoice is classed by its sums, where a period begins, and how a page's figures
 * follow its rows, all with plain values and no requests. The later tests share one page whose
 * figures are larger than its three rows add up to, as when more invoices match than are listed.
 * Changes must therefore move the figures by a difference and not count them afresh.
 */
import { expect, test } from "vitest";
import { needsAttention } from "../../data/tables/settlement.ts";
import {
  hasUrgentBeyond,
  type InvoicePage,
  type InvoiceRow,
  invoiceRowStatus,
  urgentOf,
  withoutPaid,
  withSums,
} from "./invoice-rows.ts";
import { periodStart } from "./period.ts";

// Any payment short of the total is partial and not urgent, even 49,999 of 50,000. Money paid
// where there are no lines, or where they cost nothing, is partial too.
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

/**
 * What remains follows from the other two sums: 10,000 with 5,000 paid leaves 5,000.
 */
const row = (visitId: string, patientId: string, totalIqd: number, paidIqd: number): InvoiceRow => ({
  ...{ visitId, patientId, patientName: "سارة علي", invoiceNo: 1, dateISO: "2025-03-09T09:00:00Z" },
  ...{ lineCount: 1, totalIqd, paidIqd, remainingIqd: totalIqd - paidIqd },
});
/**
 * The rows come to 100,250, far below the total of 9,000,000. Only v1 and v3 are unpaid, so an
 * `attentionCount` of 2 means that no urgent invoice lies outside the page.
 */
const page: InvoicePage = {
  invoices: [row("v1", "p1", 50_250, 0), row("v2", "p1", 40_000, 40_000), row("v3", "p2", 10_000, 0)],
  ...{ filteredTotalIqd: 9_000_000, matched: 312, patientCount: 250, attentionCount: 2 },
  ...{ isPartial: true, isCounted: true },
};

test("those that need attention have figures of their own, and are complete if no others do", () => {
  expect(hasUrgentBeyond(page)).toBe(false);
  expect(hasUrgentBeyond({ ...page, attentionCount: 3 })).toBe(true);
  // v2 is paid and drops out, which leaves 50,250 + 10,000 = 60,250.
  const figures = { filteredTotalIqd: 60_250, matched: 2, patientCount: 2, attentionCount: 2 };
  expect(urgentOf(page)).toMatchObject({ ...figures, isPartial: false });
  // An older platform counts only what is on the page.
  expect(urgentOf({ ...page, isCounted: false })).toMatchObject({ ...figures, isPartial: true });
});

test("an invoice that is paid leaves those that need attention, and their figures", () => {
  const urgent = { ...urgentOf(page), matched: 341, attentionCount: 341 };
  // `withSums` makes v3 partly paid, which lowers `attentionCount` from 341 to 340. `withoutPaid`
  // then removes the row and lowers `matched`, but not `attentionCount` a second time.
  const left = withoutPaid(withSums(urgent, row("v3", "p2", 10_000, 5_000)));
  expect(left.invoices.map(({ visitId }) => visitId)).toEqual(["v1"]);
  const figures = { filteredTotalIqd: 50_250, matched: 340, patientCount: 1, attentionCount: 340 };
  expect(left).toMatchObject(figures);
});

test("an invoice with other sums changes its row and the total, once", () => {
  const now = row("v1", "p1", 60_250, 60_250);
  const changed = withSums(page, now);
  expect(changed.invoices[0]).toEqual(now);
  // v1 grows by 10,000, so the total does too, and its full payment takes one from
  // `attentionCount`.
  expect(changed).toMatchObject({ filteredTotalIqd: 9_010_000, matched: 312, attentionCount: 1 });
  // The same sums again differ by 0 from the row, so nothing is added twice.
  expect(withSums(changed, now)).toEqual(changed);
});
