/*
 * Checks the arithmetic on invoices and payments with small hand-built records. Totals and paid
 * sums go through `settle`, single entries through `receiptFor`, and lists of invoices through
 * `withPayments`, `balanceOf` and `outstandingAcrossInvoices`. The records hold only the members a
 * case needs, so several are cast to their full types.
 */
import { expect, test } from "vitest";
import type { Invoice, Payment } from "../records/billing.ts";
import { balanceOf, outstandingAcrossInvoices, receiptFor, settle, withPayments } from "./settlement.ts";

// The billed total is looked at before the remainder, so 5,000 paid on a total of 0 is "unbilled",
// not "overpaid". An undefined sum paid counts as 0.
test.each([
  [0, 0, 0, "unbilled"],
  [0, 5000, -5000, "unbilled"],
  [100_000, 100_000, 0, "settled"],
  [100_000, 150_000, -50_000, "overpaid"],
  [100_000, 40_000, 60_000, "open"],
  [100_000, undefined, 100_000, "open"],
])("of %s with %s paid %s remain: %s", (total, paid, remainingIqd, state) => {
  expect(settle(total, paid)).toMatchObject({ remainingIqd, state });
});

/**
 * `more` is spread last, so it can replace any default, even with undefined.
 */
const entry = (id: string, amountIqd: number, paidAtISO: string, more: Partial<Payment> = {}) =>
  ({
    id,
    kind: "payment",
    amountIqd,
    paidAtISO,
    createdAtISO: "2025-03-09T09:00:00.000Z",
    ...more,
  }) as Payment;

test("a refund takes back what was paid before it", () => {
  const refund = entry("r", 30_000, "2025-03-10T09:00:00.000Z", { kind: "refund" });
  const payment = entry("p", 100_000, "2025-03-09T09:00:00.000Z");
  // The refund is listed first but dated a day later, so it is summed second: 100,000 - 30,000 =
  // 70,000 paid, 30,000 left.
  expect(receiptFor(100_000, [refund, payment], "r")).toEqual({
    entry: refund,
    kind: "refund",
    seq: 2,
    signedIqd: -30_000,
    paidToDateIqd: 70_000,
    remainingIqd: 30_000,
    state: "open",
  });
  expect(receiptFor(100_000, [refund, payment], "p")).toMatchObject({ seq: 1, state: "settled" });
  expect(receiptFor(100_000, [payment], "r")).toBeNull();
});

test("receipts are numbered by time of payment, time of recording and id", () => {
  const noon = "2025-03-09T12:00:00.000Z";
  // 14:00+03:00 is 11:00 UTC, so it precedes noon, though compared as text it would come after.
  const entries = [
    entry("unrecorded", 1, noon, { createdAtISO: undefined }),
    entry("b", 1, noon),
    entry("a", 1, noon),
    entry("recorded first", 1, noon, { createdAtISO: "2025-03-09T08:00:00.000Z" }),
    // the same day's morning, written with the clinic's offset
    entry("paid first", 1, "2025-03-09T14:00:00+03:00"),
  ];
  const order = ["paid first", "recorded first", "a", "b", "unrecorded"];
  expect(order.map((id) => receiptFor(10, entries, id)?.seq)).toEqual([1, 2, 3, 4, 5]);
});

test.each<[string, Partial<Payment>, number]>([
  ["by its reference, whatever its time", { clientRef: "one", paidAtISO: "2025-03-09T11:30:00.000Z" }, 1],
  ["by its time, if it was stored without a reference", { clientRef: null }, 1],
  ["and not by its time, if it has another reference", { clientRef: "other" }, 2],
])("a payment whose answer was lost is known again %s", (_how, stored, count) => {
  const sent = entry("pending", 10_000, "2025-03-09T12:00:00.123Z", { visitId: "v1", clientRef: "one" });
  // The stored copy has the id "p" and the sent one "pending", so only the reference, or time and
  // amount, can match them.
  const invoice = { visitId: "v1", payments: [{ ...sent, id: "p", ...stored }], paidIqd: 10_000 } as Invoice;
  const [shown] = withPayments([invoice], [sent]);
  expect([shown?.payments.length, shown?.paidIqd]).toEqual([count, count * 10_000]);
});

// In the first row 60 stays owed beside 50 of credit; they are not netted to 10.
test.each([
  ["only open invoices are owed, and what is overpaid is credit", [100, 40], [100, 150], [60, 50]],
  ["what was paid for treatments that are free now is credit too", [0, 30], [0, 0], [0, 30]],
  ["who has paid exactly what they had to owes nothing and has no credit", [100, 100], [50, 50], [0, 0]],
])("%s", (_what, one, other, [owedIqd, creditIqd]) => {
  const invoices = [one, other].map(([totalIqd = 0, paidIqd = 0]) => ({ totalIqd, paidIqd }));
  expect(balanceOf(invoices)).toEqual({ owedIqd, creditIqd });
  expect(outstandingAcrossInvoices(invoices)).toBe(owedIqd);
});

test("an invoice on which nothing is billed is not open, so nothing is owed on it", () => {
  // 0 - (-30) leaves 30, yet the state is "unbilled", so the sum skips it.
  expect(outstandingAcrossInvoices([{ totalIqd: 0, paidIqd: -30 }])).toBe(0);
});
