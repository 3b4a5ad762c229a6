// The request that records a payment or a refund. It is the same for the first attempt and for every later one.
import type { Payment } from "../records/billing.ts";
import type { Id } from "../records/session.ts";
import { readAnswerOrNull } from "../requests/api-fetch.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

export type PaymentBody = Pick<Payment, "kind" | "amountIqd" | "method" | "payer" | "recipient"> &
  Partial<Pick<Payment, "methodNote" | "paidAtISO">>;

export type PaymentAnswer =
  | { ok: true; payment: Payment }
  | {
      ok: false;
      /** A code, or a sentence for people. */
      error: string;
      detail?: string;
      httpStatus?: number;
    };

export const paymentsPath = (patientId: Id, visitId: Id) =>
  `/api/staff/patients/${encodeURIComponent(patientId)}/invoices/${encodeURIComponent(visitId)}/payments`;

/** Fails only when no answer came. */
export async function postInvoicePayment(
  patientId: Id,
  visitId: Id,
  body: PaymentBody,
  clientRef: string,
): Promise<PaymentAnswer> {
  const path = paymentsPath(patientId, visitId);
  const response = await staffFetch(path, {
    method: "POST",
    headers: { "content-type": "application/json" },
    body: JSON.stringify({ ...body, clientRef }),
  });
  // biome-ignore lint/suspicious/noExplicitAny: what the server sent
  const answer = await readAnswerOrNull<any>(response, path);
  if (response.ok && answer?.payment) return { ok: true, payment: answer.payment };
  const detail = typeof answer?.detail === "string" && answer.detail ? { detail: answer.detail } : {};
  return { ok: false, error: answer?.error ?? "failed", ...detail, httpStatus: response.status };
}
