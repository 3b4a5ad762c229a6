import type { Payment } from "../records/billing.ts";

const COPY = {
  en: { cash: "Cash", card: "Card", transfer: "Transfer", mixed: "Mixed" },
  ar: { cash: "نقدًا", card: "بطاقة", transfer: "تحويل", mixed: "مختلط" },
};

/** The name of a treatment or drug that has none. */
export const UNTITLED_ITEM = { en: "Untitled item", ar: "بند بلا اسم" };

export const fmtInvoiceNo = (invoiceNo: number | null | undefined): string =>
  invoiceNo == null ? "—" : String(invoiceNo).padStart(6, "0");

/** An unknown method reads "Mixed". */
export function invoicePaymentMethodLabel(method: Payment["method"], isArabic: boolean): string {
  const copy = COPY[isArabic ? "ar" : "en"];
  return copy[method] ?? copy.mixed;
}
