// The invoices of the list: how they are read, how each one stands, and what they come to. Whole dinars.
import {
  type ClinicInvoices,
  fetchClinicInvoices,
  type InvoiceQuery,
} from "../../data/clinic-data/invoices.ts";
import type { ClinicInvoiceRow } from "../../data/records/billing.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { INVOICE_PAGE_MAX } from "../../data/tables/invoice-limits.ts";
import { settle } from "../../data/tables/settlement.ts";

/** `patientName` is in the person's language. */
export type InvoiceRow = Omit<ClinicInvoiceRow, "patientNameAr">;
export type InvoicePage = Omit<ClinicInvoices, "invoices"> & { invoices: InvoiceRow[] };

type Sums = Pick<InvoiceRow, "lineCount" | "totalIqd" | "paidIqd">;
export type InvoiceStatus = "empty" | "partial" | "paid" | "overpaid" | "unpaid";

/** The newest that match, and the sum and the number of all that do. */
export async function loadInvoicePage(query: InvoiceQuery, isAr: boolean): Promise<InvoicePage> {
  const answer = await fetchClinicInvoices({ ...query, limit: INVOICE_PAGE_MAX });
  if (!answer) throw new Error("The clinic refused its invoices");
  const invoices = answer.invoices.map(({ patientNameAr, ...row }) => ({
    ...row,
    patientName: inLanguage(row.patientName, patientNameAr, isAr),
  }));
  return { ...answer, invoices };
}

export function invoiceRowStatus({ lineCount, totalIqd, paidIqd }: Sums): InvoiceStatus {
  const state = lineCount === 0 ? "unbilled" : settle(totalIqd, paidIqd).state;
  if (state === "settled") return "paid";
  if (state === "overpaid") return "overpaid";
  if (paidIqd > 0) return "partial";
  return state === "open" ? "unpaid" : "empty";
}

/** Whether there are sums to show. */
export const isBilled = ({ lineCount, paidIqd }: Sums): boolean => lineCount > 0 || paidIqd !== 0;

/** Nothing was billed, or nothing paid. */
export const needsAttention = (row: Sums): boolean => ["empty", "unpaid"].includes(invoiceRowStatus(row));

export type InvoiceListSummary = {
  totalIqd: number;
  count: number;
  attentionCount: number;
  patientCount: number;
};

export const summariseInvoiceRows = (rows: InvoiceRow[]): InvoiceListSummary => ({
  totalIqd: rows.reduce((sum, { totalIqd }) => sum + totalIqd, 0),
  count: rows.length,
  attentionCount: rows.filter(needsAttention).length,
  patientCount: new Set(rows.map(({ patientId }) => patientId)).size,
});

/** Sum and number are those of all that match, also of those beyond the page. */
export const summaryOfPage = ({ invoices, filteredTotalIqd, matched }: InvoicePage): InvoiceListSummary => ({
  ...summariseInvoiceRows(invoices),
  totalIqd: filteredTotalIqd,
  count: matched,
});

export const hasSameSums = (a: Sums, b: Sums): boolean =>
  a.lineCount === b.lineCount && a.totalIqd === b.totalIqd && a.paidIqd === b.paidIqd;

/** The page after the charges or payments of one invoice have changed. */
export function withSums(page: InvoicePage, now: Omit<InvoiceRow, "patientId" | "patientName">): InvoicePage {
  const { visitId, lineCount, totalIqd, paidIqd, remainingIqd } = now;
  const before = page.invoices.find((row) => row.visitId === visitId);
  if (!before) return page;
  return {
    ...page,
    filteredTotalIqd: page.filteredTotalIqd + totalIqd - before.totalIqd,
    invoices: page.invoices.map((row) =>
      row === before ? { ...row, lineCount, totalIqd, paidIqd, remainingIqd } : row,
    ),
  };
}
