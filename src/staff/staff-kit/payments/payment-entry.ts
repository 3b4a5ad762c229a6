// What somebody fills in to record a payment or a refund, and what is sent of it.
import type { PaymentBody } from "../../../data/api/invoice-payment.ts";
import type { Payment } from "../../../data/records/billing.ts";
import { localInputToISO } from "../../../data/tables/clinic-days.ts";
import { INVOICE_PAYMENT_MAX_IQD } from "../../../data/tables/invoice-limits.ts";
import { readAmount } from "../../../data/tables/typed-number.ts";
import type { PaymentTexts } from "./payment-texts.ts";

export type TypedPayment = {
  kind: Payment["kind"];
  amount: string;
  method: Payment["method"];
  note: string;
  /** Who stands for the patient: they pay, or get the money back. */
  patientSide: string;
  /** Who takes the money for the clinic, or gives it back. */
  clinicSide: string;
  /**
   * By the clinic's clock, in its zone, such as "2025-03-09T14:05". Null until somebody changes it: the payment then gets the
   * moment at which the clinic records it.
   */
  when: string | null;
};

type First = Pick<TypedPayment, "kind" | "clinicSide"> & { amountIqd: number };

export const proposedAmount = (amountIqd: number): string => (amountIqd > 0 ? String(amountIqd) : "");

export const newPayment = ({ kind, amountIqd, clinicSide }: First): TypedPayment => ({
  kind,
  amount: proposedAmount(amountIqd),
  method: "cash",
  note: "",
  patientSide: "",
  clinicSide,
  when: null,
});

/** The entry, or the text that says what is wrong with it. `paidIqd`: no more can be refunded. */
export function readPayment(
  typed: TypedPayment,
  { paidIqd, zone }: { paidIqd: number; zone: string },
): PaymentBody | keyof PaymentTexts {
  const { kind, method } = typed;
  const amountIqd = readAmount(typed.amount);
  const methodNote = typed.note.trim();
  const paidAtISO = typed.when === null ? undefined : localInputToISO(typed.when, zone);
  if (!amountIqd) return "fillAmount";
  if (amountIqd > INVOICE_PAYMENT_MAX_IQD) return "tooLarge";
  if (kind === "refund" && amountIqd > paidIqd) return "refundTooLarge";
  if (method === "mixed" && !methodNote) return "needMixed";
  if (paidAtISO === null) return "badTime";
  const [from, to] = [typed.patientSide.trim(), typed.clinicSide.trim()];
  return {
    kind,
    amountIqd,
    method,
    ...(methodNote && { methodNote }),
    ...(kind === "refund" ? { payer: to, recipient: from } : { payer: from, recipient: to }),
    ...(paidAtISO && { paidAtISO }),
  };
}
