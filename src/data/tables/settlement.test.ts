import { expect, test } from "vitest";
import type { Payment } from "../records/billing.ts";
import { outstandingAcrossInvoices, receiptFor, settle } from "./settlement.ts";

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

test("only open invoices are owed", () => {
  const invoices = [
    { totalIqd: 100_000, paidIqd: 40_000 },
    { totalIqd: 100_000, paidIqd: 150_000 },
    { totalIqd: 0, paidIqd: 0 },
  ];
  expect(outstandingAcrossInvoices(invoices)).toBe(60_000);
});
