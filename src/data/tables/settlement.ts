// What an invoice still owes, and the receipts of its payments and refunds. Whole dinars; what is not a number
// counts as 0.
import type { Invoice, Payment } from "../records/billing.ts";
import type { Id } from "../records/session.ts";

export const SETTLEMENT_STATES = ["unbilled", "open", "settled", "overpaid"] as const;
export type SettlementState = (typeof SETTLEMENT_STATES)[number];

export type Settlement = {
  totalIqd: number;
  paidIqd: number;
  /** Negative when overpaid. */
  remainingIqd: number;
  state: SettlementState;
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
  state: SettlementState;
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

function stateOf(totalIqd: number, remainingIqd: number): SettlementState {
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

/**
 * The invoices with these payments in their lists and sums. A payment that its invoice has already is not added again:
 * when an answer was lost, the clinic has the payment, but this device doesn't know its id.
 */
export const withPayments = (invoices: Invoice[], payments: Payment[]): Invoice[] =>
  invoices.map((invoice) => {
    const known = invoice.payments ?? [];
    const missing = payments.filter(
      (payment) =>
        payment.visitId === invoice.visitId &&
        !known.some((other) => other.id === payment.id || isSent(payment, other)),
    );
    if (missing.length === 0) return invoice;
    const added = missing.reduce((sum, payment) => sum + signedIqd(payment), 0);
    return settled(invoice, [...missing, ...known], added);
  });

export const withoutPayment = (invoices: Invoice[], id: Id): Invoice[] =>
  invoices.map((invoice) => {
    const deleted = invoice.payments.find((payment) => payment.id === id);
    const rest = invoice.payments.filter((payment) => payment !== deleted);
    return deleted ? settled(invoice, rest, -signedIqd(deleted)) : invoice;
  });

function settled(invoice: Invoice, payments: Payment[], change: number): Invoice {
  const { paidIqd, remainingIqd } = settle(invoice.totalIqd, amountOf(invoice.paidIqd) + change);
  return { ...invoice, paidIqd, remainingIqd, payments };
}

/**
 * Whether the clinic's payment is the one that this device sent. Those that were stored without a reference have the
 * device's own time, to the millisecond.
 */
const isSent = (sent: Payment, stored: Payment): boolean =>
  stored.clientRef
    ? stored.clientRef === sent.clientRef
    : timeOf(sent.paidAtISO) === timeOf(stored.paidAtISO) && signedIqd(sent) === signedIqd(stored);

type Sums = Pick<Invoice, "totalIqd" | "paidIqd">;

/** Agreed name. What a patient owes: what they have paid too much on one invoice pays nothing of another. */
export function outstandingAcrossInvoices(invoices: Sums[]): number {
  return invoices
    .map(({ totalIqd, paidIqd }) => settle(totalIqd, paidIqd))
    .filter(({ state }) => state === "open")
    .reduce((sum, { remainingIqd }) => sum + remainingIqd, 0);
}

export type Balance = { owedIqd: number; creditIqd: number };

/** What a patient owes, and what they have paid too much. */
export const balanceOf = (invoices: Sums[]): Balance => ({
  owedIqd: outstandingAcrossInvoices(invoices),
  creditIqd: invoices
    .map(({ totalIqd, paidIqd }) => settle(totalIqd, paidIqd))
    .reduce((sum, { remainingIqd }) => sum + Math.max(-remainingIqd, 0), 0),
});

/** Nothing is paid, perhaps because nothing is billed yet. */
export const needsAttention = ({ paidIqd }: Pick<Invoice, "paidIqd">): boolean => paidIqd <= 0;
