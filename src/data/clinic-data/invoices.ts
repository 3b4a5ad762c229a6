// The clinic's invoices and their payments. A payment can wait for the network; everything else here needs one.
import {
  type PaymentAnswer,
  type PaymentBody,
  paymentsPath,
  postInvoicePayment,
} from "../api/invoice-payment.ts";
import { INVOICES_GROUP, invoicesKey } from "../offline/read-policy.ts";
import { catchUp } from "../offline/reads/catch-up.ts";
import { readThroughOp } from "../offline/reads/read-through.ts";
import { withClientRef } from "../offline/writes/client-refs.ts";
import { QueueWriteFailedError } from "../offline/writes/write-queue.ts";
import { OfflineStoreUnavailableError, writeThroughOp } from "../offline/writes/write-through.ts";
import type { ClinicInvoiceRow, Invoice, Payment } from "../records/billing.ts";
import type { DayKey, Id } from "../records/session.ts";
import { apiFetch, readAnswer } from "../requests/api-fetch.ts";
import { shareRead } from "../requests/shared-reads.ts";

const COPY = {
  en: { cash: "Cash", card: "Card", transfer: "Transfer", mixed: "Mixed" },
  ar: { cash: "نقدًا", card: "بطاقة", transfer: "تحويل", mixed: "مختلط" },
};

export const INVOICE_PAGE_MAX = 200;
export const INVOICE_PAYMENT_MAX_IQD = 1_000_000_000;
export const INVOICE_PAYMENT_NOTE_MAX = 300;
/** Of the names of payer and recipient. */
export const INVOICE_PAYMENT_PARTY_MAX = 120;

export type InvoiceQuery = {
  q?: string;
  from?: DayKey;
  to?: DayKey;
  /** "all" for any. */
  status?: string;
  offset?: number;
  limit?: number;
};

export type ClinicInvoices = {
  invoices: ClinicInvoiceRow[];
  /** Sum of all that match, also of those on other pages. */
  filteredTotalIqd: number;
  matched: number;
};

/** Null when the server refuses. */
export async function fetchClinicInvoices(query: InvoiceQuery = {}): Promise<ClinicInvoices | null> {
  const { q, from, to, status, offset = 0, limit } = query;
  const wanted = {
    q: q?.trim(),
    from,
    to,
    status: status === "all" ? "" : status,
    offset: offset > 0 ? offset : "",
    limit,
  };
  const given = Object.entries(wanted).flatMap(([name, value]) => (value ? [[name, String(value)]] : []));
  const search = given.length ? `?${new URLSearchParams(given)}` : "";
  await catchUp([]);
  const path = `/api/staff/invoices${search}`;
  const response = await apiFetch(path);
  return response.ok ? readAnswer(response, path) : null;
}

/** Null when the server refuses. */
export const fetchPatientInvoices = (patientId: Id): Promise<Invoice[] | null> =>
  shareRead(`invoices of ${patientId}`, () => readPatientInvoices(patientId));

async function readPatientInvoices(patientId: Id): Promise<Invoice[] | null> {
  const [id] = await catchUp([patientId]);
  return readThroughOp<Invoice[] | null>(INVOICES_GROUP, invoicesKey(id), async () => {
    const path = `/api/staff/patients/${encodeURIComponent(id)}/invoices`;
    const response = await apiFetch(path);
    if (!response.ok) return null;
    return (await readAnswer<{ invoices?: Invoice[] }>(response, path)).invoices ?? [];
  });
}

/** Returns a refusal as a value. Without an answer the payment waits on this device and has a pending id. */
export async function createInvoicePayment(
  patientId: Id,
  visitId: Id,
  body: PaymentBody,
): Promise<PaymentAnswer> {
  const op = "invoice:createPayment";
  try {
    return await withClientRef(
      [op, patientId, visitId, body],
      (clientRef) => writeThroughOp(op, [patientId, visitId, body, clientRef], postInvoicePayment),
      refusalOf,
    );
  } catch (error) {
    const isUnrecorded =
      error instanceof OfflineStoreUnavailableError || error instanceof QueueWriteFailedError;
    if (isUnrecorded) return { ok: false, error: error.message };
    throw error;
  }
}

const refusalOf = (answer: PaymentAnswer) => (answer.ok ? undefined : (answer.httpStatus ?? null));

export async function deleteInvoicePayment(
  patientId: Id,
  visitId: Id,
  paymentId: Id,
): Promise<{ ok: true } | { ok: false; error: string }> {
  const [patient, visit, payment] = await catchUp([patientId, visitId, paymentId]);
  const path = `${paymentsPath(patient, visit)}?paymentId=${encodeURIComponent(payment)}`;
  const response = await apiFetch(path, { method: "DELETE" });
  if (response.ok) return { ok: true };
  const refusal = await response.json().catch(() => null);
  return { ok: false, error: refusal?.error ?? "failed" };
}

export const fmtInvoiceNo = (invoiceNo: number | null | undefined): string =>
  invoiceNo == null ? "—" : String(invoiceNo).padStart(6, "0");

/** An unknown method reads "Mixed". */
export function invoicePaymentMethodLabel(method: Payment["method"], isArabic: boolean): string {
  const copy = COPY[isArabic ? "ar" : "en"];
  return copy[method] ?? copy.mixed;
}
