// A payment that waits changes no copy. Reads of invoices add it (`reads/money-here.ts`), so one that is refused
// leaves the sums by itself.
import { type PaymentAnswer, type PaymentBody, postInvoicePayment } from "../../../api/invoice-payment.ts";
import type { Invoice, Payment } from "../../../records/billing.ts";
import type { Id, Iso } from "../../../records/session.ts";
import { entryKindOf, withPayments } from "../../../tables/settlement.ts";
import type { QueuedWrite } from "../../queued-write.ts";
import { INVOICES_GROUP, invoicesKey } from "../../read-policy.ts";
import type { LaneWrite } from "../replay-lanes.ts";
import type { AnswerChange, WriteContext } from "./entry.ts";
import { listOf, number, text } from "./values.ts";

type CreateArgs = [
  patientId: Id,
  visitId: Id,
  body?: Partial<Payment>,
  clientRef?: string,
  /** When the money was taken, by the clinic's clock. Those of older versions have the time in their body. */
  takenAt?: Iso,
];

/** What the invoice shows until the server has taken the payment. */
const paymentOf = (
  [patientId, visitId, body, clientRef, takenAt]: CreateArgs,
  { id, at, by }: { id: Id; at: Date; by: Id | null },
): Payment => ({
  id,
  visitId: text(visitId),
  patientId: text(patientId),
  kind: entryKindOf(body?.kind),
  amountIqd: Math.abs(number(body?.amountIqd)),
  method: body?.method ?? "cash",
  methodNote: body?.methodNote ?? "",
  payer: body?.payer ?? "",
  recipient: body?.recipient ?? "",
  paidAtISO: body?.paidAtISO || takenAt || at.toISOString(),
  createdAtISO: at.toISOString(),
  recordedBy: by,
  clientRef,
});

/** Newest first. Writes that are not payments give none. */
export const paymentsIn = (writes: QueuedWrite[], by: Id): Payment[] =>
  writes
    .filter(({ op }) => op === ("invoice:createPayment" satisfies LaneWrite))
    .map(({ args, createdAt, pendingId = "" }) =>
      paymentOf(args as CreateArgs, { id: pendingId, at: new Date(createdAt), by }),
    )
    .reverse();

export const createPayment = {
  timeAt: 4,

  changes([patientId]: CreateArgs, { taken }: WriteContext): AnswerChange[] {
    const { payment } = (taken?.answer ?? {}) as { payment?: Payment };
    if (!payment) return [];
    const change = (invoices: unknown) => withPayments(listOf<Invoice>(invoices), [payment]);
    return [{ group: INVOICES_GROUP, meant: invoicesKey(payment.patientId ?? patientId), change }];
  },

  label: ([, , body]: CreateArgs) => `Invoice ${entryKindOf(body?.kind)} · ${number(body?.amountIqd)} IQD`,

  answer(args: CreateArgs, { session, newId, at }: WriteContext) {
    const by = session?.clinician.id ?? null;
    return { ok: true, payment: paymentOf(args, { id: newId, at: new Date(at), by }) };
  },

  realIdOf: (answer: { payment?: Payment } | null) => answer?.payment?.id ?? null,
};

/** Sends a payment that waited. It keeps the time at which it was taken. */
export const recordWaitingPayment = (
  patientId: Id,
  visitId: Id,
  body: PaymentBody,
  clientRef: string,
  takenAt?: Iso,
): Promise<PaymentAnswer> =>
  postInvoicePayment(patientId, visitId, { ...body, paidAtISO: body.paidAtISO ?? takenAt }, clientRef);
