// What was done and dispensed, and what was charged and paid. All sums are exact.
import type { Invoice } from "../../../src/data/records/billing.ts";
import { fmtDMY } from "../../../src/data/tables/dates.ts";
import { fmtInvoiceNo, UNTITLED_ITEM } from "../../../src/data/tables/invoice-words.ts";
import { fmtIqd, fmtQty, iqdUnit } from "../../../src/data/tables/money.ts";
import { balanceOf } from "../../../src/data/tables/settlement.ts";
import { INVOICE_WORDS, paymentTable } from "../billing/documents/invoice-text.ts";
import { invoicesOfPatient } from "../billing/invoices.ts";
import type { Part, PatientFile } from "./parts.ts";

/** The words of the clinic's invoices, and what is said otherwise here. */
const COPY = {
  en: { ...INVOICE_WORDS.en, total: "Total", billed: "Billed" },
  ar: { ...INVOICE_WORDS.ar, total: "الإجمالي", invoice: "الفاتورة", billed: "الإجمالي" },
};

export function ledger(file: PatientFile): Part[] {
  const { lang, isAr, zone } = file;
  const copy = COPY[lang];
  const invoices = invoicesOf(file);
  // One row for each line of an invoice, under the invoice's date. The kind is used as a key into
  // copy, so a new kind of line needs a word there in both languages.
  const rows = invoices.flatMap(({ dateISO, lines }) =>
    lines.map(({ kind, name, costIqd }) => [
      fmtDMY(dateISO, zone),
      name.trim() || UNTITLED_ITEM[lang],
      copy[kind],
      fmtQty(costIqd, isAr),
    ]),
  );
  // Without any line there is no total either, even if the patient has invoices.
  if (rows.length === 0) return [];
  // The unit stands in the heading, so the cells hold bare numbers. The shares add up to 100: 16 +
  // 44 + 16 + 24.
  const columns = [
    { name: copy.date, share: 16 },
    { name: copy.item, share: 44 },
    { name: copy.type, share: 16 },
    { name: `${copy.amount} (${iqdUnit(isAr)})`, share: 24, isAmount: true as const },
  ];
  // Added up from the totals of the invoices, not from the costs in the rows.
  const total = { name: copy.total, value: fmtIqd(sumOf(invoices, "totalIqd"), isAr) };
  return [{ table: { columns, rows } }, { sums: [total] }];
}

export function billing(file: PatientFile): Part[] {
  const { lang, isAr, zone } = file;
  const copy = COPY[lang];
  // An invoice with neither lines nor payments is left out. One without lines but with a payment
  // stays, or the money received would be missing from the table.
  const invoices = invoicesOf(file).filter(({ lines, payments }) => lines.length + payments.length > 0);
  if (invoices.length === 0) return [];
  // Three such columns of 23 fill what the number and the date leave: 15 + 16 + 69 = 100.
  const amount = (name: string) => ({
    name: `${name} (${iqdUnit(isAr)})`,
    share: 23,
    isAmount: true as const,
  });
  const columns = [
    { name: copy.invoice, share: 15 },
    { name: copy.date, share: 16 },
    ...[copy.billed, copy.paid, copy.remaining].map(amount),
  ];
  // The three amounts must keep the order of the headings: billed, paid, remaining. An invoice
  // that has no number yet shows a dash.
  const rows = invoices.map(({ invoiceNo, dateISO, totalIqd, paidIqd, remainingIqd }) => [
    invoiceNo === null ? "—" : fmtInvoiceNo(invoiceNo),
    fmtDMY(dateISO, zone),
    ...[totalIqd, paidIqd, remainingIqd].map((dinars) => fmtQty(dinars, isAr)),
  ]);
  // What is owed and what is in credit come as two figures, so the credit gets a line of its own,
  // and only when it is above zero.
  const { owedIqd, creditIqd } = balanceOf(invoices);
  const sums = [
    { name: copy.billed, value: sumOf(invoices, "totalIqd") },
    { name: copy.paid, value: sumOf(invoices, "paidIqd") },
    { name: copy.remaining, value: owedIqd },
    ...(creditIqd > 0 ? [{ name: copy.credit, value: creditIqd }] : []),
  ].map(({ name, value }) => ({ name, value: fmtIqd(value, isAr) }));
  // flatMap builds a new array, so sorting it leaves the invoices' own payments in their order.
  // ISO times compare correctly as text, which puts the latest payment first.
  const payments = invoices
    .flatMap((invoice) => invoice.payments)
    .sort((one, other) => other.paidAtISO.localeCompare(one.paidAtISO));
  // The title becomes the heading, and what remains is the table itself.
  const { title, ...paid } = paymentTable({ payments }, isAr, zone, true);
  return [
    { table: { columns, rows } },
    { sums },
    ...(payments.length > 0 ? [{ heading: title }, { table: paid }] : []),
  ];
}

/** Newest first. */
const invoicesOf = ({ call, patient }: PatientFile): Invoice[] =>
  invoicesOfPatient(call.platform, patient.id);

/**
 * Starts from 0, so an empty list gives 0. Invoices of 25,000 and 10,000 dinars give 35,000, and
 * rounding or formatting is left to the callers.
 */
const sumOf = (invoices: Invoice[], field: "totalIqd" | "paidIqd"): number =>
  invoices.reduce((sum, invoice) => sum + invoice[field], 0);
