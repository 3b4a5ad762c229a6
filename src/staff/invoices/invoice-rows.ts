// The invoices of the list: how they are read, how each one stands, and what they come to. Whole dinars.
import { fetchClinicInvoices, type InvoiceQuery } from "../../data/clinic-data/invoices.ts";
import type { ClinicInvoiceRow, ClinicInvoices } from "../../data/records/billing.ts";
import { inLanguage } from "../../data/tables/in-language.ts";
import { INVOICE_PAGE_MAX } from "../../data/tables/invoice-limits.ts";
import { needsAttention, settle } from "../../data/tables/settlement.ts";

/** `patientName` is in the person's language. */
export type InvoiceRow = Omit<ClinicInvoiceRow, "patientNameAr">;

type Figures = Required<Omit<ClinicInvoices, "invoices">>;

/** The newest invoices that match, and the figures of all that do. */
export type InvoicePage = Figures & {
  invoices: InvoiceRow[];
  /** Others match too. */
  isPartial: boolean;
  /** False for earlier versions of the platform: they send no such figures, so those are of these rows alone. */
  isCounted: boolean;
};

type Sums = Pick<InvoiceRow, "lineCount" | "totalIqd" | "paidIqd">;
export type InvoiceStatus = "empty" | "partial" | "paid" | "overpaid" | "unpaid";

export async function loadInvoicePage(query: InvoiceQuery, isAr: boolean): Promise<InvoicePage> {
  const answer = await fetchClinicInvoices({ ...query, limit: INVOICE_PAGE_MAX });
  if (!answer) throw new Error("The clinic refused its invoices");
  const invoices = answer.invoices.map(({ patientNameAr, ...row }) => ({
    ...row,
    patientName: inLanguage(row.patientName, patientNameAr, isAr),
  }));
  const isPartial = answer.matched > invoices.length;
  const isCounted = answer.attentionCount !== undefined;
  return { ...figuresOf(invoices), ...answer, invoices, isPartial, isCounted };
}

const figuresOf = (rows: InvoiceRow[]): Figures => ({
  filteredTotalIqd: rows.reduce((sum, { totalIqd }) => sum + totalIqd, 0),
  matched: rows.length,
  patientCount: new Set(rows.map(({ patientId }) => patientId)).size,
  attentionCount: rows.filter(needsAttention).length,
});

export function invoiceRowStatus({ lineCount, totalIqd, paidIqd }: Sums): InvoiceStatus {
  const state = lineCount === 0 ? "unbilled" : settle(totalIqd, paidIqd).state;
  if (state === "settled") return "paid";
  if (state === "overpaid") return "overpaid";
  if (paidIqd > 0) return "partial";
  return state === "open" ? "unpaid" : "empty";
}

/** Whether there are sums to show. */
export const isBilled = ({ lineCount, paidIqd }: Sums): boolean => lineCount > 0 || paidIqd !== 0;

/** Whether some that need attention are not on the page. */
export const hasUrgentBeyond = ({ invoices, attentionCount }: InvoicePage): boolean =>
  attentionCount > figuresOf(invoices).attentionCount;

/** Those on the page that need attention. */
export function urgentOf(page: InvoicePage): InvoicePage {
  const invoices = page.invoices.filter(needsAttention);
  return { ...page, ...figuresOf(invoices), invoices, isPartial: page.isPartial && !page.isCounted };
}

export const hasSameSums = (a: Sums, b: Sums): boolean =>
  a.lineCount === b.lineCount && a.totalIqd === b.totalIqd && a.paidIqd === b.paidIqd;

/** The page after the charges or payments of one invoice have changed. */
export const withSums = (
  page: InvoicePage,
  now: Omit<InvoiceRow, "patientId" | "patientName">,
): InvoicePage => {
  const { visitId, lineCount, totalIqd, paidIqd, remainingIqd } = now;
  const sums = { lineCount, totalIqd, paidIqd, remainingIqd };
  return withRows(
    page,
    page.invoices.map((row) => (row.visitId === visitId ? { ...row, ...sums } : row)),
  );
};

/** A page of invoices that need attention without those that are paid by now. */
export const withoutPaid = (page: InvoicePage): InvoicePage =>
  withRows(page, page.invoices.filter(needsAttention));

/** The page's figures change by as much as those of its rows. */
function withRows(page: InvoicePage, invoices: InvoiceRow[]): InvoicePage {
  const [before, now] = [figuresOf(page.invoices), figuresOf(invoices)];
  const changed = (figure: keyof Figures) => page[figure] + now[figure] - before[figure];
  return {
    ...page,
    invoices,
    filteredTotalIqd: changed("filteredTotalIqd"),
    matched: changed("matched"),
    patientCount: changed("patientCount"),
    attentionCount: changed("attentionCount"),
  };
}
