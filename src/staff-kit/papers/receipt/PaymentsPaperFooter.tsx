import type { Invoice } from "../../../data/records/billing.ts";

/** The payments at the foot of a printed invoice. */
export function PaymentsPaperFooter(_props: { invoice: Invoice }) {
  return null;
}
