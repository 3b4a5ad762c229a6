import type { PaymentMethod } from "../records/billing.ts";
import type { Lang } from "./in-language.ts";
import { foldText } from "./search-text.ts";

const METHODS: Record<Lang, Record<PaymentMethod, string>> = {
  en: { cash: "Cash", card: "Card", transfer: "Transfer", mixed: "Mixed" },
  ar: { cash: "نقداً", card: "بطاقة", transfer: "تحويل", mixed: "مختلط" },
};

/** The name of a treatment or drug that has none. */
export const UNTITLED_ITEM = { en: "Untitled item", ar: "بند بلا اسم" };

/** What revenue counts for when the visit has no chief complaint. */
export const GENERAL_COMPLAINT = { en: "General", ar: "عام" };

export const fmtInvoiceNo = (invoiceNo: number | null | undefined): string =>
  invoiceNo == null ? "—" : String(invoiceNo).padStart(6, "0");

/**
 * The invoice number that was typed, in any digits, with or without leading zeros and what papers print before it: "Invoice
 * #000080".
 */
export function invoiceNoIn(typed: string): number | null {
  const [, number] = /^(?:invoice|فاتوره)? ?#? ?(\d+)$/.exec(foldText(typed).trim()) ?? [];
  return number ? Number(number) : null;
}

/** An unknown method reads "Mixed". */
export function invoicePaymentMethodLabel(method: PaymentMethod, isArabic: boolean): string {
  const copy = METHODS[isArabic ? "ar" : "en"];
  return copy[method] ?? copy.mixed;
}
