// What an invoice still owes, and the receipts of its payments and refunds. Whole dinars; what is not a number
// counts as 0.
import type { Invoice, Payment } from "../records/billing.ts";

export type Settlement = {
  totalIqd: number;
  paidIqd: number;
  /** Negative when overpaid. */
  remainingIqd: number;
  state: "unbilled" | "settled" | "overpaid" | "open";
};

export type ReceiptLine = {
  entry: Payment;
  kind: Payment["kind"];
  /** Place in time order, from 1. */
  seq: number;
  signedIqd: number;
  /** The sum of all entries up to this one, this one included. */
  paidToDateIqd: number;
  /** What was left to pay after this entry. */
  remainingIqd: number;
  state: Settlement["state"];
};

const amountOf = (value: unknown) => Number(value) || 0;

export const entryKindOf = (kind: unknown): Payment["kind"] => (kind === "refund" ? "refund" : "payment");

export function signedIqd(entry: Pick<Payment, "kind" | "amountIqd">): number {
  const amount = Math.abs(amountOf(entry.amountIqd));
  return entryKindOf(entry.kind) === "refund" ? -amount : amount;
}

export function settle(total: unknown, paid: unknown): Settlement {
  const totalIqd = amountOf(total);
  const paidIqd = amountOf(paid);
  const remainingIqd = totalIqd - paidIqd;
  return { totalIqd, paidIqd, remainingIqd, state: stateOf(totalIqd, remainingIqd) };
}

function stateOf(totalIqd: number, remainingIqd: number): Settlement["state"] {
  if (totalIqd <= 0) return "unbilled";
  if (remainingIqd === 0) return "settled";
  return remainingIqd < 0 ? "overpaid" : "open";
}

export function receiptFor(total: unknown, entries: Payment[], entryId: string): ReceiptLine | null {
  let paidToDateIqd = 0;
  for (const [index, entry] of entries.toSorted(byTime).entries()) {
    paidToDateIqd += signedIqd(entry);
    if (entry.id !== entryId) continue;
    const { remainingIqd, state } = settle(total, paidToDateIqd);
    return {
      entry,
      kind: entryKindOf(entry.kind),
      seq: index + 1,
      signedIqd: signedIqd(entry),
      paidToDateIqd,
      remainingIqd,
      state,
    };
  }
  return null;
}

/** By the time of payment, then of recording, then by id, so that a receipt has the same number everywhere. */
function byTime(a: Payment, b: Payment): number {
  return (
    compare(timeOf(a.paidAtISO), timeOf(b.paidAtISO)) ||
    compare(timeOf(a.createdAtISO), timeOf(b.createdAtISO)) ||
    compare(a.id, b.id)
  );
}

const compare = <Value extends string | number>(a: Value, b: Value) => (a < b ? -1 : a > b ? 1 : 0);

/** A missing time comes last. */
function timeOf(time: string | null | undefined): number {
  const ms = Date.parse(time ?? "");
  return Number.isNaN(ms) ? Number.POSITIVE_INFINITY : ms;
}

export function outstandingAcrossInvoices(invoices: Pick<Invoice, "totalIqd" | "paidIqd">[]): number {
  return invoices
    .map(({ totalIqd, paidIqd }) => settle(totalIqd, paidIqd))
    .filter(({ state }) => state === "open")
    .reduce((sum, { remainingIqd }) => sum + remainingIqd, 0);
}
