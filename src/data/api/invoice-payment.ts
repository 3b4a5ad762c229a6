// The request that records a payment or a refund. It is the same for the first attempt and for every later one.
import type { Payment } from "../records/billing.ts";
import type { Id } from "../records/session.ts";
import { readAnswerOrNull } from "../requests/api-fetch.ts";
import { isProxysAnswer, staffFailure } from "../requests/request-errors.ts";
import { staffFetch } from "../requests/staff-fetch.ts";

export type PaymentBody = Pick<Payment, "kind" | "amountIqd" | "method" | "payer" | "recipient"> &
  Partial<Pick<Payment, "methodNote" | "paidAtISO">>;

export type PaymentRefusal = {
  ok: false;
  /** A code, or a sentence in both languages. */
  error: string;
  /** The sentence in one language. */
  messageAr?: string;
  messageEn?: string;
  detail?: string;
  httpStatus?: number;
  /** It was neither sent nor kept on this device. */
  isUnsent?: true;
};

export type PaymentAnswer = { ok: true; payment: Payment } | PaymentRefusal;

export const paymentsPath = (patientId: Id, visitId: Id) =>
  `/api/staff/patients/${encodeURIComponent(patientId)}/invoices/${encodeURIComponent(visitId)}/payments`;

/** Fails only when the clinic hasn't answered. */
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
  const failure = staffFailure("/payments", response.status, answer);
  if (isProxysAnswer(failure)) throw failure;
  return refusalOf(answer, response.status);
}

/** `answer`: what came with the status; null when that was no JSON. */
export function refusalOf(answer: Record<string, unknown> | null, httpStatus: number): PaymentRefusal {
  const { error = "failed", ...rest } = answer ?? {};
  const texts = ["messageAr", "messageEn", "detail"].flatMap((name) =>
    typeof rest[name] === "string" && rest[name] ? [[name, rest[name]]] : [],
  );
  return { ok: false, error: String(error), ...Object.fromEntries(texts), httpStatus };
}
