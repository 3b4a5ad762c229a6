// What the patient owes and has paid, visit by visit.
import type { PaymentBody } from "../../data/api/invoice-payment.ts";
import {
  createInvoicePayment,
  fetchPatientInvoices,
  fmtInvoiceNo,
  invoicePaymentMethodLabel,
} from "../../data/clinic-data/invoices.ts";
import { invoicesKey } from "../../data/offline/read-policy.ts";
import type { Invoice, Payment } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../data/tables/clinic-days.ts";
import { fmtQty, iqdUnit } from "../../data/tables/money.ts";
import type { FormReference } from "../../workspace/form-reference.ts";
import { Choice, Field, Form } from "./Form.tsx";
import { useRecordsPage } from "./page-context.ts";
import { ReadState } from "./ReadState.tsx";
import styles from "./records.module.css";
import { useRead } from "./use-read.ts";

/**
 * Some keys are also looked up by value: "payment" and "refund" by a payment's kind, and "total",
 * "paid" and "remaining" by the sums of the card. Renaming one of these means changing its lookup
 * too.
 */
const COPY = {
  en: {
    title: "Invoices",
    none: "No invoices yet.",
    invoice: "Invoice",
    total: "Total",
    paid: "Paid",
    remaining: "Remaining",
    payment: "Payment",
    refund: "Refund",
    kind: "Kind",
    amount: "Amount in dinars",
    method: "Paid by",
    methodNote: "How it was split, or a note",
    payer: "Payer",
    recipient: "Taken by",
    add: "Record",
  },
  ar: {
    title: "الفواتير",
    none: "لا توجد فواتير بعد.",
    invoice: "فاتورة",
    total: "المجموع",
    paid: "المدفوع",
    remaining: "الباقي",
    payment: "دفعة",
    refund: "استرداد",
    kind: "النوع",
    amount: "المبلغ بالدينار",
    method: "طريقة الدفع",
    methodNote: "تفصيل الدفع المختلط أو ملاحظة",
    payer: "الدافع",
    recipient: "المستلم",
    add: "تسجيل",
  },
};

/**
 * Gives the select its options in this order, and is also the list that a submitted method is
 * checked against.
 */
const METHODS: Payment["method"][] = ["cash", "card", "transfer", "mixed"];

/**
 * Reads the patient's invoices once and hands each to a card, which records payments through its
 * own form. The visit's id serves as the key, so one invoice per visit is taken for granted.
 */
export function Invoices({ patientId }: { patientId: Id }) {
  const { lang } = useRecordsPage();
  // The key carries the patient's id, which keeps one patient's invoices apart from another's.
  const invoices = useRead(invoicesKey(patientId), async () => {
    const list = await fetchPatientInvoices(patientId);
    // A missing list has to become an error, or a refusal would look like a patient without
    // invoices. An empty array is truthy, so it passes and leads to the "no invoices" text.
    if (!list) throw new Error("the server refused the invoices");
    return list;
  });
  const t = COPY[lang];
  return (
    <section className={styles.card}>
      <h3>{t.title}</h3>
      <ReadState read={invoices} scope="records-invoices" isPart empty={t.none} />
      {invoices.value?.map((invoice) => (
        <InvoiceCard key={invoice.visitId} patientId={patientId} invoice={invoice} />
      ))}
    </section>
  );
}

/**
 * Shows one visit's sums and payments, with a folded form for a further payment or refund. The
 * card computes no totals itself: they come with the invoice.
 */
function InvoiceCard({ patientId, invoice }: { patientId: Id; invoice: Invoice }) {
  const { lang, isAr, zone, inLanguage, session } = useRecordsPage();
  const { visitId, payments } = invoice;
  // The signed-in clinician's name is handed to the recipient field as its value, in the page's
  // language.
  const { fullName, fullNameAr } = session.clinician;
  const t = COPY[lang];
  // Puts the number and the currency unit in the page's language, both for the sums and for the
  // single payments.
  const dinars = (amount: number) => `${fmtQty(amount, isAr)} ${iqdUnit(isAr)}`;

  // Builds the payment from the form's strings and saves it under the form's reference. A refund
  // carries a positive amount as well, as the field's minimum is 1; only the kind tells the two
  // apart.
  function record(typed: Record<string, string>, reference: FormReference) {
    const { kind, amount, method, methodNote, payer = "", recipient = "" } = typed;
    // Select values come back as plain strings and have to be narrowed to the allowed ones. Any
    // kind other than "refund" becomes a payment, and a method outside the list becomes "cash". An
    // amount typed as "25000" is sent as the number 25000.
    const payment: PaymentBody = {
      kind: kind === "refund" ? "refund" : "payment",
      amountIqd: Number(amount),
      method: METHODS.find((each) => each === method) ?? "cash",
      methodNote,
      payer,
      recipient,
    };
    // The callback must pass on the body it is given, not the payment built above, since that body
    // is what the reference prepared for sending.
    return reference.save(payment, async (sent) => {
      const answer = await createInvoicePayment(patientId, visitId, sent);
      // A refusal arrives as an answer and not as an exception. It is thrown below, so that the
      // form shows it and isn't reset as after a success.
      if (answer.ok) return answer.payment;
      // The status is added only when there is one: an error "refused" with status 409 reads
      // "refused → 409", while without a status the error stands alone.
      throw new Error(answer.httpStatus ? `${answer.error} → ${answer.httpStatus}` : answer.error);
    });
  }
  // Used as the visible heading and as the article's accessible name, so the cards can be told
  // apart when there are several visits.
  const title = `${t.invoice} ${fmtInvoiceNo(invoice.invoiceNo)}`;
  // Each sum's name serves twice: "paid" picks the label t.paid and the amount invoice.paidIqd.
  // The "as const" keeps the names as literals, without which neither lookup would type-check.
  return (
    <article className={styles.part} aria-label={title}>
      <h4>{title}</h4>
      <dl className={styles.sums}>
        {(["total", "paid", "remaining"] as const).map((sum) => (
          <div key={sum}>
            <dt>{t[sum]}</dt>
            <dd>{dinars(invoice[`${sum}Iqd`])}</dd>
          </div>
        ))}
      </dl>
      <ul className={styles.list}>
        {payments.map(({ id, kind, amountIqd, method, paidAtISO }) => (
          <li key={id}>
            {t[kind]}: {dinars(amountIqd)} · {invoicePaymentMethodLabel(method, isAr)} ·{" "}
            <bdi>{fmtDateTimeInTz(paidAtISO, zone)}</bdi>
          </li>
        ))}
      </ul>
      <details>
        <summary>{t.payment}</summary>
        <Form action={t.add} send={record}>
          <Choice
            label={t.kind}
            name="kind"
            options={[
              ["payment", t.payment],
              ["refund", t.refund],
            ]}
          />
          <Field label={t.amount} name="amount" type="number" min={1} required />
          <Choice
            label={t.method}
            name="method"
            options={METHODS.map((method) => [method, invoicePaymentMethodLabel(method, isAr)])}
          />
          <Field label={t.methodNote} name="methodNote" />
          <Field label={t.payer} name="payer" />
          <Field label={t.recipient} name="recipient" value={inLanguage(fullName, fullNameAr)} />
        </Form>
      </details>
    </article>
  );
}
