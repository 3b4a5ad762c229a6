// The sums on a printed invoice, in whole dinars. All charges come from the ledger and all payments from the invoices, so
// that lines, total, payments, history and account agree on one paper.
import type { MxByVisit } from "../../../../data/api/clinic/chart.ts";
import type { Invoice } from "../../../../data/records/billing.ts";
import { type Balance, balanceOf, settle } from "../../../../data/tables/settlement.ts";
import { totalIqdOf } from "../../ledger/ledger-lines.ts";

/** The invoices with the charges that the ledger has now: the two are read one after the other. */
export const withCharges = (invoices: Invoice[], mx: MxByVisit): Invoice[] =>
  invoices.map((invoice) => {
    if (!(invoice.visitId in mx)) return invoice;
    const { totalIqd, remainingIqd } = settle(totalIqdOf(mx, invoice.visitId), invoice.paidIqd);
    return { ...invoice, totalIqd, remainingIqd };
  });

export type Account = Balance & { chargedIqd: number; paidIqd: number };

/** Null until somebody has paid something. */
export function accountOf(invoices: Invoice[]): Account | null {
  if (!invoices.some(hasPayments)) return null;
  return {
    chargedIqd: invoices.reduce((sum, { totalIqd }) => sum + totalIqd, 0),
    paidIqd: invoices.reduce((sum, { paidIqd }) => sum + paidIqd, 0),
    ...balanceOf(invoices),
  };
}

export const hasPayments = ({ payments }: Invoice): boolean => (payments ?? []).length > 0;

export type PaidState = "settled" | "partial" | "unpaid";

/** Null for an invoice that costs nothing. */
export function paidState({ totalIqd, paidIqd }: Invoice): PaidState | null {
  const { state } = settle(totalIqd, paidIqd);
  if (state === "unbilled") return null;
  if (state === "settled" || state === "overpaid") return "settled";
  return paidIqd > 0 ? "partial" : "unpaid";
}
