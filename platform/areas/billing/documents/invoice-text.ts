// What an invoice says as a document, in one language. The PDF and the Word file only differ in how they set it.
import { type Invoice, MX_KINDS } from "../../../../src/data/records/billing.ts";
import { fmtDateTimeInTz } from "../../../../src/data/tables/clinic-days.ts";
import { fmtDMY } from "../../../../src/data/tables/dates.ts";
import { inLanguage } from "../../../../src/data/tables/in-language.ts";
import {
  fmtInvoiceNo,
  invoicePaymentMethodLabel,
  UNTITLED_ITEM,
} from "../../../../src/data/tables/invoice-words.ts";
import { fmtIqd, fmtQty, iqdUnit } from "../../../../src/data/tables/money.ts";
import { formatPhoneDisplay } from "../../../../src/data/tables/phones.ts";
import { settle, signedIqd } from "../../../../src/data/tables/settlement.ts";
import { clinicZone } from "../../../core/clinic-time.ts";
import type { Fact, Paper, Table } from "../../../core/documents/paper.ts";
import { notFound } from "../../../core/refusal.ts";
import type { Call } from "../../../core/route.ts";
import { letterheadOf } from "../../clinic/letterhead.ts";
import { patientRecords } from "../../patients/patients.ts";
import { nameOfSeat } from "../../staff/activity.ts";
import type { Staff } from "../../staff/staff-access.ts";
import { invoicesOfPatient } from "../invoices.ts";

/**
 * Both languages hold the same keys, and some keys double as lookups. `state` is read with the
 * state from `settle`, `procedure` and `drug` with the kind of a line, `payment` and `refund` with
 * the kind of a payment. Renaming one of these breaks the lookup, not just a label. An overpaid
 * invoice has the words of a settled one, because its credit has a line of its own.
 */
export const INVOICE_WORDS = {
  en: {
    invoice: "Invoice",
    date: "Date",
    patient: "Patient",
    phone: "Phone",
    items: "Items",
    item: "Item",
    type: "Type",
    procedure: "Procedure",
    drug: "Drug",
    amount: "Amount",
    total: "Invoice total",
    paid: "Paid",
    remaining: "Remaining",
    credit: "Credit to patient",
    state: { settled: "Paid in full", overpaid: "Paid in full", open: "Partly paid", unbilled: null },
    payments: "Payments",
    when: "Date and time",
    entry: "Entry",
    payment: "Payment",
    refund: "Refund",
    receivedBy: "Received by",
    thanks: "Thank you for your visit.",
    issued: "Issued",
  },
  ar: {
    invoice: "فاتورة",
    date: "التاريخ",
    patient: "المريض",
    phone: "الهاتف",
    items: "البنود",
    item: "البند",
    type: "النوع",
    procedure: "إجراء",
    drug: "دواء",
    amount: "المبلغ",
    total: "إجمالي الفاتورة",
    paid: "المدفوع",
    remaining: "المتبقي",
    credit: "رصيد للمريض",
    state: { settled: "مسدّدة بالكامل", overpaid: "مسدّدة بالكامل", open: "مسدّدة جزئياً", unbilled: null },
    payments: "الدفعات",
    when: "التاريخ والوقت",
    entry: "العملية",
    payment: "دفعة",
    refund: "استرداد",
    receivedBy: "استلمها",
    thanks: "شكراً لزيارتكم.",
    issued: "صدرت في",
  },
} as const;

/** Its mark is the number. */
export type InvoiceText = Paper & {
  /** The patient's name in Latin letters, for the name of the file. */
  latinName: string;
  /** Empty when there is none. */
  phone: string;
  /**
   * The invoice's day in the clinic's zone, ready to print. `facts` repeats it.
   */
  date: string;
  items: Table;
  total: Fact;
  paid: Fact;
  /** When more was paid than the invoice comes to, it is the patient's credit. */
  rest: Fact & { isOwed: boolean; isCredit: boolean };
  /** How much of it is paid, in words; null before the first payment. */
  state: string | null;
  /** Null when there are none. */
  payments: Table | null;
  /**
   * Names the seat that asks for the document, whoever took the payments down.
   */
  signature: Fact;
  thanks: string;
  /**
   * The word and the day in one text. `issuedAt` is the same moment as a Date.
   */
  issued: string;
  issuedAt: Date;
};

/** Refuses a visit that has no invoice number yet. */
export async function readInvoice(
  call: Call<Staff, `${string}/:id/invoices/:visitId`>,
  lang: InvoiceText["lang"],
): Promise<InvoiceText> {
  const { platform, who, path } = call;
  // `lang`, `clinic` and `logo` of the result come from here, through the spread below.
  const letterhead = await letterheadOf(platform, who.clinicId, lang);
  const patient = patientRecords.own(call, path.id);
  // Only this patient's invoices are searched, so the id of another patient's visit ends in the
  // same refusal as an unknown one or one without a number.
  const invoice = invoicesOfPatient(platform, patient.id).find(({ visitId }) => visitId === path.visitId);
  if (!invoice || invoice.invoiceNo === null) throw notFound();

  const isAr = lang === "ar";
  const copy = INVOICE_WORDS[lang];
  const zone = clinicZone(platform, who.clinicId);
  // The clock is read once, so that `issued` and `issuedAt` can't fall on different days.
  const issuedAt = new Date(platform.clock.now());
  // What remains can be negative: 25,000 paid for a total of 20,000 leaves -5,000, which `rest`
  // shows as a credit of 5,000. With 5,000 paid of 12,500, it shows 7,500 as owed. At exactly zero
  // it keeps the word for the remainder, and both flags are false.
  const settlement = settle(invoice.totalIqd, invoice.paidIqd);
  const { remainingIqd } = settlement;
  const name = inLanguage(patient.fullName, patient.fullNameAr, isAr);
  // When this comes out empty, the phone is left out of `facts` altogether, so no label stands
  // without a value.
  const phone = formatPhoneDisplay(patient.mobilePhone);
  // The zone decides the day: 21:00 UTC on 1 March is already 2 March in Baghdad.
  const date = fmtDMY(invoice.dateISO, zone);
  // `state` follows the sum paid, `payments` the number of entries. After a payment of 5,000 and a
  // refund of 5,000 the state is null, but the table still lists both entries.
  return {
    ...letterhead,
    title: copy.invoice,
    mark: fmtInvoiceNo(invoice.invoiceNo),
    patient: name,
    latinName: patient.fullName,
    facts: [
      { name: copy.patient, value: name },
      { name: copy.date, value: date },
      ...(phone ? [{ name: copy.phone, value: phone }] : []),
    ],
    phone,
    date,
    items: itemTable(invoice, isAr),
    total: { name: copy.total, value: fmtIqd(invoice.totalIqd, isAr) },
    paid: { name: copy.paid, value: fmtIqd(invoice.paidIqd, isAr) },
    rest: {
      name: remainingIqd < 0 ? copy.credit : copy.remaining,
      value: fmtIqd(Math.abs(remainingIqd), isAr),
      isOwed: remainingIqd > 0,
      isCredit: remainingIqd < 0,
    },
    state: invoice.paidIqd > 0 ? copy.state[settlement.state] : null,
    payments: invoice.payments.length > 0 ? paymentTable(invoice, isAr, zone) : null,
    signature: { name: copy.receivedBy, value: nameOfSeat(platform, who.seatId, isAr) },
    thanks: copy.thanks,
    issued: `${copy.issued} ${fmtDMY(issuedAt, zone)}`,
    issuedAt,
  };
}

/** The treatments, then the drugs. */
export function itemTable({ lines }: Pick<Invoice, "lines">, isAr: boolean): Table {
  // Needs nothing but the lines, so `taggedInvoice` can pass an empty list to get the title and
  // the columns alone.
  const copy = INVOICE_WORDS[isAr ? "ar" : "en"];
  // The order of `MX_KINDS` decides, and lines of one kind keep their own order. Numbers are given
  // afterwards: a drug, a procedure and a drug become the procedure as 1 and the drugs as 2 and 3.
  // A kind that is missing from `MX_KINDS` would drop out of the table, though not out of the
  // total.
  const ordered = MX_KINDS.flatMap((kind) => lines.filter((line) => line.kind === kind));
  // The shares are percentages of the page's width and must come to 100: 7 + 53 + 16 + 24. The
  // unit stands in the head of the column, so the cells hold bare amounts. A name of nothing but
  // blanks counts as untitled.
  return {
    title: copy.items,
    columns: [
      { name: "#", share: 7 },
      { name: copy.item, share: 53 },
      { name: copy.type, share: 16 },
      { name: `${copy.amount} (${iqdUnit(isAr)})`, share: 24, isAmount: true },
    ],
    rows: ordered.map(({ kind, name, costIqd }, place) => [
      `${place + 1}`,
      name.trim() || UNTITLED_ITEM[isAr ? "ar" : "en"],
      copy[kind],
      fmtQty(costIqd, isAr),
    ]),
  };
}

/** The note of a mixed payment says how much was paid in which way. */
export function paymentTable(
  { payments }: Pick<Invoice, "payments">,
  isAr: boolean,
  zone: string,
  hasNotes = false,
): Table {
  // `readInvoice` leaves `hasNotes` out, so the notes don't reach the patient's document. With it,
  // the note becomes a second line in the cell of the entry.
  const copy = INVOICE_WORDS[isAr ? "ar" : "en"];
  return {
    title: copy.payments,
    columns: [
      { name: copy.when, share: 30 },
      { name: copy.entry, share: 46 },
      { name: `${copy.amount} (${iqdUnit(isAr)})`, share: 24, isAmount: true },
    ],
    rows: payments.map((payment) => [
      fmtDateTimeInTz(payment.paidAtISO, zone),
      [
        `${copy[payment.kind]} · ${invoicePaymentMethodLabel(payment.method, isAr)}`,
        ...(hasNotes ? [payment.methodNote] : []),
      ].join("\n"),
      fmtQty(signedIqd(payment), isAr),
    ]),
  };
}
