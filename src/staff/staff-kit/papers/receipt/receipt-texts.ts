// What stands on a receipt. Where it says the same as the payments panel, it does so in the same words.
import { paymentTexts } from "../../payments/payment-texts.ts";

/**
 * Both languages need the same keys. receiptTexts picks one of them at run time, so a key that
 * stands in only one may be absent from what a receipt reads.
 */
const COPY = {
  en: {
    title: "Receipt",
    refundTitle: "Refund receipt",
    paymentTitle: "Payment receipt",
    invoice: "Invoice",
    invoiceDate: "Invoice date",
    invoiceTotal: "Invoice total",
    patient: "Patient",
    thisEntry: "This entry",
    amount: "Amount",
    method: "Method",
    when: "Date & time",
    settled: "Invoice settled in full",
    seqOf: (seq: number, count: number) => `Entry ${seq} of ${count}`,
    thanks: "Thank you",
    missing: "This entry could not be found.",
    loadFailed: "Could not load the receipt.",
    mono: "Economy",
  },
  ar: {
    title: "إيصال",
    refundTitle: "إيصال استرداد",
    paymentTitle: "إيصال دفع",
    invoice: "الفاتورة",
    invoiceDate: "تاريخ الفاتورة",
    invoiceTotal: "إجمالي الفاتورة",
    patient: "المريض",
    thisEntry: "هذه العملية",
    amount: "المبلغ",
    method: "طريقة الدفع",
    when: "التاريخ والوقت",
    settled: "الفاتورة مسدّدة بالكامل",
    seqOf: (seq: number, count: number) => `العملية ${seq} من ${count}`,
    thanks: "شكرًا لكم",
    missing: "تعذّر العثور على هذه العملية.",
    loadFailed: "تعذّر تحميل الإيصال.",
    mono: "اقتصادي",
  },
};

/**
 * The order of the spreads matters. The payment texts come first, so a key that also stands in
 * COPY takes its words from here, and each other key keeps the panel's. A key added to COPY under
 * a name the panel uses therefore changes the wording on the receipt alone.
 */
export const receiptTexts = (isAr: boolean) => ({ ...paymentTexts(isAr), ...COPY[isAr ? "ar" : "en"] });
