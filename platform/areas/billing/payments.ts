// Payments and refunds on an invoice. A refusal comes with a sentence, which the payment dialog shows word for word.
import { PAYMENT_KINDS, PAYMENT_METHODS, type Payment } from "../../../src/data/records/billing.ts";
import { fmtDateTimeInTz } from "../../../src/data/tables/clinic-days.ts";
import {
  INVOICE_PAYMENT_MAX_IQD,
  INVOICE_PAYMENT_NOTE_MAX,
  INVOICE_PAYMENT_PARTY_MAX,
} from "../../../src/data/tables/invoice-limits.ts";
import { fmtIqd, fmtQty } from "../../../src/data/tables/money.ts";
import { clinicZone } from "../../core/clinic-time.ts";
import {
  instant,
  oneOf,
  optional,
  orNull,
  readFields,
  text,
  trimmedText,
  wholeNumber,
} from "../../core/fields.ts";
import { Records } from "../../core/records.ts";
import { notFound, Refusal } from "../../core/refusal.ts";
import type { Call, Creation } from "../../core/route.ts";
import { journal } from "../staff/activity.ts";
import type { Staff } from "../staff/staff-access.ts";
import { PAID_IQD } from "./invoice-sums.ts";

/**
 * An amount is stored as a positive number for refunds too, and `kind` tells which way the money
 * went. Deleted rows stay, marked by `archivedAt`.
 */
export const paymentTable = `
  create table if not exists payments (
    id text primary key, clinicId text not null references clinics (id),
    visitId text not null references visits (id), patientId text not null references patients (id),
    kind text not null, amountIqd integer not null, method text not null, methodNote text not null,
    payer text not null, recipient text not null, paidAtISO text not null, createdAtISO text not null,
    recordedBy text, archivedAt text, clientRef text
  );
  create index if not exists paymentsOfPatient on payments (patientId);
  create index if not exists paidOfVisit on payments (visitId, archivedAt, kind, amountIqd);
`;

/**
 * Recording and deleting share this path. A deletion names its payment in the query, as
 * `paymentId`.
 */
export const PAYMENTS_PATH = "/api/staff/patients/:id/invoices/:visitId/payments";
type PaymentCall = Call<Staff, typeof PAYMENTS_PATH>;

/**
 * `archivedAt` is not among the fields, so `deletePayment` has to select it by itself.
 */
export const paymentRecords = new Records<Payment>("payments", {
  id: true,
  visitId: true,
  patientId: true,
  kind: true,
  amountIqd: true,
  method: true,
  methodNote: true,
  payer: true,
  recipient: true,
  paidAtISO: true,
  createdAtISO: true,
  recordedBy: true,
  clientRef: true,
});

/**
 * Each key needs a sentence of the same name below, because `readEntry` turns the name of a
 * refused field into that sentence. `clientRef` has none and is read elsewhere.
 */
const entry = {
  kind: oneOf(...PAYMENT_KINDS),
  amountIqd: wholeNumber(1, INVOICE_PAYMENT_MAX_IQD),
  method: oneOf(...PAYMENT_METHODS),
  methodNote: optional(text(INVOICE_PAYMENT_NOTE_MAX), ""),
  payer: optional(trimmedText(INVOICE_PAYMENT_PARTY_MAX), ""),
  recipient: optional(trimmedText(INVOICE_PAYMENT_PARTY_MAX), ""),
  paidAtISO: orNull(instant),
};

/** In Arabic and in English. */
const sentences = {
  kind: ["اختر دفعة أو استرداداً", "Choose a payment or a refund"],
  amountIqd: [
    `أدخل مبلغاً صحيحاً من ١ إلى ${fmtQty(INVOICE_PAYMENT_MAX_IQD, true)} دينار`,
    `Enter a whole amount from 1 to ${fmtQty(INVOICE_PAYMENT_MAX_IQD, false)} IQD`,
  ],
  method: ["اختر طريقة الدفع", "Choose how it was paid"],
  methodNote: [
    `الملاحظة أطول من ${INVOICE_PAYMENT_NOTE_MAX} حرف`,
    `The note is longer than ${INVOICE_PAYMENT_NOTE_MAX} characters`,
  ],
  payer: [
    `اسم الدافع أطول من ${INVOICE_PAYMENT_PARTY_MAX} حرفاً`,
    `The payer's name is longer than ${INVOICE_PAYMENT_PARTY_MAX} characters`,
  ],
  recipient: [
    `اسم المستلم أطول من ${INVOICE_PAYMENT_PARTY_MAX} حرفاً`,
    `The recipient's name is longer than ${INVOICE_PAYMENT_PARTY_MAX} characters`,
  ],
  paidAtISO: ["وقت الدفع غير صالح", "That payment time is not valid"],
  mixed: ["اكتب تفصيل الدفع المختلط", "Write down the mixed-payment split"],
  refund: ["لا يمكن استرداد أكثر من المدفوع حتى الآن", "A refund cannot exceed what has been paid to date"],
  refunded: [
    "استُرد جزء من المدفوع، فاحذف الاسترداد أولاً",
    "Part of what was paid was refunded. Delete the refund first",
  ],
  invoice: ["هذه الفاتورة لم تعد في ملف المريض", "This invoice is no longer in the patient's file"],
} as const;

/** A person can read the `error` itself, and a screen can show the sentence in its own language alone. */
function refusal(status: number, detail: keyof typeof sentences): Refusal {
  // `detail` goes along as well, so a client can tell refusals of the same status apart.
  const [messageAr, messageEn] = sentences[detail];
  return new Refusal(status, `${messageAr} · ${messageEn}`, { detail, messageAr, messageEn });
}

export const newPayment: Creation<Staff, typeof PAYMENTS_PATH> = {
  kind: "payment",
  make: recordPayment,
  read: (call, id) => ({ payment: paymentRecords.made(call, id) }),
};

/**
 * The checks run from the entry itself to the invoice and then to the sum, and nothing is written
 * before all have passed.
 */
function recordPayment(call: PaymentCall): string {
  const { platform, who, path } = call;
  const given = readEntry(call.body);
  // `methodNote` is not trimmed when it is read, so a note of spaces has to be caught here. With
  // the other methods it may stay empty.
  if (given.method === "mixed" && !given.methodNote.trim()) throw refusal(400, "mixed");
  // One query checks that the visit is live and belongs to this patient and clinic, and brings the
  // paid sum for the check on refunds. Whichever condition fails, the answer is the same 404.
  const invoice = platform.store.get<{ invoiceNo: number | null; paidIqd: number }>(
    `select invoiceNo, ${PAID_IQD} as paidIqd from visits
     where id = ? and patientId = ? and clinicId = ? and archivedAt is null`,
    path.visitId,
    path.id,
    who.clinicId,
  );
  if (!invoice) throw refusal(404, "invoice");
  // Giving back the whole sum is allowed: with 50,000 paid, 50,000 passes and 50,001 doesn't.
  if (given.kind === "refund" && given.amountIqd > invoice.paidIqd) throw refusal(409, "refund");
  // Read once, so a payment without a time of its own has exactly equal times of payment and
  // recording.
  const now = platform.clock.iso();
  // The clock of a desk may be ahead.
  const paidAtISO = given.paidAtISO && given.paidAtISO < now ? given.paidAtISO : now;
  // `paidAtISO` must come after `...given`, or the time as it was sent would win over the
  // corrected one.
  const id = paymentRecords.add(call, {
    ...given,
    ...readFields(call.body, { clientRef: orNull(text(100)) }),
    visitId: path.visitId,
    patientId: path.id,
    paidAtISO,
    createdAtISO: now,
    recordedBy: who.seatId,
  });
  // `kind` is stored with the payment, but in the log the action alone tells a refund from a
  // payment.
  journal(platform, who.clinicId, who, {
    action: given.kind === "refund" ? "payment.refund" : "payment.create",
    entityType: "patient_payment",
    entityId: id,
    ref: refOf(invoice),
  });
  return id;
}

/** The invoice's name in the activity log. */
const refOf = ({ invoiceNo }: { invoiceNo: number | null }) => invoiceNo?.toString();

function readEntry(body: Record<string, unknown>) {
  try {
    return readFields(body, entry);
  } catch (error) {
    // A refused field is reported again as a 400 with its sentence in both languages. Errors of
    // another sort pass through unchanged, so a fault in the program is not shown as a typing
    // mistake.
    throw error instanceof Refusal ? refusal(400, error.more.detail as keyof typeof entry) : error;
  }
}

/** The payment no longer counts in any sum. The activity log keeps its details. */
export function deletePayment(call: PaymentCall): { ok: true } {
  const { platform, who, path, query } = call;
  // Archived payments are found too, unlike in the lists, so that a repeated deletion can be told
  // from an unknown id. `patientId` and `clinicId` name their table because `visits` has columns
  // of the same names.
  const payment = platform.store.get<
    Payment & { archivedAt: string | null; invoiceNo: number | null; paidIqd: number }
  >(
    `select ${paymentRecords.columns}, payments.archivedAt, invoiceNo, ${PAID_IQD} as paidIqd
     from payments join visits on visits.id = visitId
     where payments.id = ? and visitId = ? and payments.patientId = ? and payments.clinicId = ?`,
    query.get("paymentId"),
    path.visitId,
    path.id,
    who.clinicId,
  );
  if (!payment) throw notFound();
  // Deleted before: the client lost the answer and asks again.
  if (payment.archivedAt) return { ok: true };
  const { kind, amountIqd, method, methodNote, payer, recipient, paidAtISO } = payment;
  // With 40,000 left of two payments of 50,000, removing one would bring the sum to -10,000.
  // Deleting a refund only raises the sum and needs no check.
  if (kind === "payment" && amountIqd > payment.paidIqd) throw refusal(409, "refunded");
  // The parts become one text, and empty ones are dropped: a missing note, or payer and recipient
  // if neither was given. The time is shown in the clinic's zone.
  const what = [
    fmtIqd(amountIqd, false),
    method,
    methodNote,
    [payer, recipient].filter(Boolean).join(" → "),
    fmtDateTimeInTz(paidAtISO, clinicZone(platform, who.clinicId)),
  ];
  // The key under `changes` is the kind itself, so the entry tells a deleted refund from a deleted
  // payment.
  journal(platform, who.clinicId, who, {
    action: "payment.delete",
    entityType: "patient_payment",
    entityId: payment.id,
    ref: refOf(payment),
    changes: { [kind]: { before: what.filter(Boolean).join(" · "), after: null } },
  });
  // The row is only marked, so its `clientRef` remains. A device that sends the payment again gets
  // this one back instead of making a new one.
  return paymentRecords.archive(call, payment.id);
}
