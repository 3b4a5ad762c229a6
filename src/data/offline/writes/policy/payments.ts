import type { Invoice, Payment } from "../../../records/billing.ts";
import type { Id } from "../../../records/session.ts";
import { entryKindOf, settle, signedIqd } from "../../../tables/settlement.ts";
import { cachePatch } from "../../device/stored-cache.ts";
import { INVOICES_GROUP, invoicesKey } from "../../read-policy.ts";
import { creates, type WriteContext } from "./entry.ts";
import { newPendingId } from "./pending-id.ts";
import { listOf, number, text } from "./values.ts";

type CreateArgs = [patientId: Id, visitId: Id, body?: Partial<Payment>, clientRef?: string];

export const createPayment = {
  label: ([, , body]: CreateArgs) => `Invoice payment · ${number(body?.amountIqd)} IQD`,

  async prepare([patientId, visitId, body]: CreateArgs, { scope, session }: WriteContext) {
    const now = new Date().toISOString();
    const payment: Payment = {
      id: newPendingId(),
      visitId: text(visitId),
      patientId: text(patientId),
      kind: entryKindOf(body?.kind),
      amountIqd: Math.abs(number(body?.amountIqd)),
      method: body?.method ?? "cash",
      methodNote: body?.methodNote ?? "",
      payer: body?.payer ?? "",
      recipient: body?.recipient ?? "",
      paidAtISO: body?.paidAtISO || now,
      createdAtISO: now,
      recordedBy: session?.clinician.id ?? null,
    };
    const pay = (invoice: Invoice): Invoice => {
      const { paidIqd, remainingIqd } = settle(
        invoice.totalIqd,
        number(invoice.paidIqd) + signedIqd(payment),
      );
      return { ...invoice, paidIqd, remainingIqd, payments: [payment, ...listOf<Payment>(invoice.payments)] };
    };
    return {
      result: { ok: true, payment },
      async change() {
        await cachePatch(scope, INVOICES_GROUP, invoicesKey(patientId), (invoices) =>
          Array.isArray(invoices)
            ? invoices.map((invoice) => (invoice.visitId === visitId ? pay(invoice) : invoice))
            : invoices,
        );
      },
    };
  },

  ...creates((answer: { payment?: Payment } | null) => answer?.payment?.id),
};
