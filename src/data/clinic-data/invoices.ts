// The clinic's invoices and their payments. A payment can wait for the network; everything else here needs one.
import type { ClientRef } from "../api/clinic/method.ts";
import {
  type PaymentAnswer,
  type PaymentBody,
  type PaymentRefusal,
  paymentsPath,
  postInvoicePayment,
  refusalOf,
} from "../api/invoice-payment.ts";
import { INVOICES_GROUP, invoicesKey } from "../offline/read-policy.ts";
import { catchUp, catchUpFully } from "../offline/reads/catch-up.ts";
import { patientsWithWaiting, withWhatWaits } from "../offline/reads/invoices-here.ts";
import { readThroughOp } from "../offline/reads/read-through.ts";
import { changeCopy } from "../offline/writes/taken-writes.ts";
import { QueueWriteFailedError } from "../offline/writes/write-queue.ts";
import { OfflineStoreUnavailableError, writeThroughOp } from "../offline/writes/write-through.ts";
import type { ClinicInvoiceRow, ClinicInvoices, Invoice } from "../records/billing.ts";
import type { DayKey, Id } from "../records/session.ts";
import { noteWork, readAnswer } from "../requests/api-fetch.ts";
import { newClientRef } from "../requests/client-ref.ts";
import { isProxysAnswer, staffFailure } from "../requests/request-errors.ts";
import { shareRead } from "../requests/shared-reads.ts";
import { staffFetch } from "../requests/staff-fetch.ts";
import { needsAttention, withoutPayment } from "../tables/settlement.ts";

export { fmtInvoiceNo, invoicePaymentMethodLabel } from "../tables/invoice-words.ts";

/**
 * Added to the answer only when the error has `isUnsent`. Otherwise the answer holds just the
 * error's text, without the claim that nothing was recorded.
 */
const NOT_RECORDED = {
  isUnsent: true,
  messageAr: "لم يُسجَّل هذا القيد: لا يوجد اتصال، وتعذّر حفظه على هذا الجهاز. حاول مجدداً عند عودة الاتصال.",
  messageEn:
    "This entry was not recorded: there is no connection, and this device could not keep it. Try again once you are back online.",
} as const;

export type InvoiceQuery = {
  q?: string;
  from?: DayKey;
  to?: DayKey;
  /** "all" for any, "attention" for what `needsAttention`. */
  status?: string;
  offset?: number;
  limit?: number;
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
  // Drops every empty value, so a query such as `{ q: "  ", status: "all", offset: 0 }` leaves no
  // pairs and no question mark. `URLSearchParams` encodes the rest.
  const given = Object.entries(wanted).flatMap(([name, value]) => (value ? [[name, String(value)]] : []));
  const search = given.length ? `?${new URLSearchParams(given)}` : "";
  await catchUp([]);
  const path = `/api/staff/invoices${search}`;
  const response = await staffFetch(path);
  if (!response.ok) return refused(response);
  const answer = await readAnswer<ClinicInvoices>(response, path);
  return withOwnSums(answer);
}

/** Null, unless a proxy has answered instead of the clinic: that fails, so that the device's copy shows. */
async function refused(response: Response): Promise<null> {
  // A body that isn't JSON counts as null, so the failure can still be told from the status.
  const error = staffFailure("/invoices", response.status, await response.json().catch(() => null));
  if (isProxysAnswer(error)) throw error;
  return null;
}

/** The same sums as in the invoices of each patient, which include what waits on this device. */
async function withOwnSums(answer: ClinicInvoices): Promise<ClinicInvoices> {
  const patients = await patientsWithWaiting(answer.invoices);
  if (patients.length === 0) return answer;
  // A patient whose invoices can't be read gives null here, and their rows keep the server's sums
  // instead of failing the whole list.
  const read = await Promise.all(patients.map((id) => fetchPatientInvoices(id).catch(() => null)));
  const known = new Map(
    read.flatMap((invoices) => invoices ?? []).map((invoice) => [invoice.visitId, invoice]),
  );
  const invoices = answer.invoices.map((row) => {
    const { lineCount, totalIqd, paidIqd, remainingIqd } = known.get(row.visitId) ?? row;
    return { ...row, lineCount, totalIqd, paidIqd, remainingIqd };
  });
  const sumOf = (rows: ClinicInvoiceRow[]) => rows.reduce((sum, { totalIqd }) => sum + totalIqd, 0);
  // Moves the server's total by the change in these rows instead of adding them up, so amounts
  // that it counts outside these rows are kept. With a total of 500,000 and one row going from
  // 100,000 to 120,000, the result is 520,000.
  const filteredTotalIqd = answer.filteredTotalIqd + sumOf(invoices) - sumOf(answer.invoices);
  const own = { ...answer, invoices, filteredTotalIqd };
  // Without a count from the server there is nothing to correct, and the sum below would be `NaN`.
  if (answer.attentionCount === undefined) return own;
  const urgentIn = (rows: ClinicInvoiceRow[]) => rows.filter(needsAttention).length;
  // Corrected like the total: with 7 from the server and one row here that no longer needs
  // attention, it becomes 6.
  const attentionCount = answer.attentionCount + urgentIn(invoices) - urgentIn(answer.invoices);
  return { ...own, attentionCount };
}

/**
 * Null when the server refuses. For a screen's `useRead` the question is `invoicesKey(patientId)`: it then gets the
 * invoices anew once a payment that waited has been sent or refused.
 */
export const fetchPatientInvoices = (patientId: Id): Promise<Invoice[] | null> =>
  withWhatWaits(patientId, (id, signals) =>
    readThroughOp(INVOICES_GROUP, invoicesKey(id), () => requestInvoices(id), signals),
  );

/**
 * Reads of one patient at the same time share one request under this key, and so one answer, null
 * included. After a write a new read makes its own request.
 */
const requestInvoices = (patientId: Id): Promise<Invoice[] | null> =>
  shareRead(`invoices of ${patientId}`, async () => {
    const path = `/api/staff/patients/${encodeURIComponent(patientId)}/invoices`;
    const response = await staffFetch(path, undefined, { repeats5xx: true });
    if (!response.ok) return refused(response);
    return (await readAnswer<{ invoices?: Invoice[] }>(response, path)).invoices ?? [];
  });

/** Returns a refusal as a value. Without an answer the payment waits on this device and has a pending id. */
export async function createInvoicePayment(
  patientId: Id,
  visitId: Id,
  { clientRef = newClientRef(), ...body }: PaymentBody & ClientRef,
): Promise<PaymentAnswer> {
  try {
    // The reference is settled before the first attempt and is part of what is kept, so each
    // repeat of this payment carries the same one.
    const args = [patientId, visitId, body, clientRef];
    return await writeThroughOp("invoice:createPayment", args, postInvoicePayment);
  } catch (error) {
    // Only a failure to keep the payment on the device becomes an answer; any other error goes on
    // to the caller.
    const isUnkept = error instanceof OfflineStoreUnavailableError || error instanceof QueueWriteFailedError;
    if (isUnkept) return { ok: false, error: error.message, ...(error.isUnsent && NOT_RECORDED) };
    throw error;
  }
}

export async function deleteInvoicePayment(
  patientId: Id,
  visitId: Id,
  paymentId: Id,
): Promise<{ ok: true } | PaymentRefusal> {
  const ids: [Id, Id, Id] = [patientId, visitId, paymentId];
  // A payment that waited has a pending id at first. The request and the change of the copy
  // therefore use the ids that come back from here, not the arguments.
  const [patient, visit, payment] = await noteWork(catchUpFully("deleteInvoicePayment", ids));
  const path = `${paymentsPath(patient, visit)}?paymentId=${encodeURIComponent(payment)}`;
  const response = await staffFetch(path, { method: "DELETE" });
  if (response.ok) {
    // Takes the payment out of the device's copy before reporting success, so a later read from
    // that copy doesn't bring it back.
    await changeCopy<Invoice[]>(invoicesKey(patient), (invoices) => withoutPayment(invoices, payment));
    return { ok: true };
  }
  return refusalOf(await response.json().catch(() => null), response.status);
}
