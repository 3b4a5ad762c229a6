// The payments of one visit's invoice; nothing for a visit that has none. Among many visits only the newest that isn't
// settled is unfolded. The others say in a few words how they stand.

import { useState } from "react";
import { fmtInvoiceNo } from "../../../data/clinic-data/invoices.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtIqdParts } from "../../../data/tables/money.ts";
import { settle } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { unfoldedIntoView } from "../../../kit/into-view.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./InvoicePaymentsForVisit.module.css";
import { InvoicePaymentsPanel } from "./InvoicePaymentsPanel.tsx";
import { Money } from "./Money.tsx";
import { paymentTexts } from "./payment-texts.ts";

type ForVisitProps = { patientId: Id; visitId: Id; invoices: Read<Invoice[]> };

export function InvoicePaymentsForVisit({ patientId, visitId, invoices }: ForVisitProps) {
  const { value } = invoices;
  const invoice = value?.find((each) => each.visitId === visitId);
  if (!value || !invoice) return <UnreadPayments invoices={invoices} />;
  return <FoldingPayments patientId={patientId} invoice={invoice} invoices={value} />;
}

/** Says in place of a visit's payments that they are still being read, or can't be. Nothing if it has no invoice. */
export function UnreadPayments({ invoices }: { invoices: Read<Invoice[]> }) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const { value, isLoading, retry } = invoices;
  if (isLoading) {
    return (
      <p className={styles.loading} aria-busy="true" data-inv-payments-loading="">
        {t.loading}
      </p>
    );
  }
  if (value) return null;
  // No alert: every visit of the patient says this at the same moment.
  return (
    <div className={styles.failed} data-inv-payments-error="">
      <p>{t.readFailed}</p>
      <button type="button" className={styles.retry} onClick={retry}>
        {t.retry}
      </button>
    </div>
  );
}

const isDue = ({ totalIqd, paidIqd, payments }: Invoice) =>
  totalIqd !== paidIqd || payments.some(({ id }) => isPendingId(id));

type FoldingProps = {
  patientId: Id;
  invoice: Invoice;
  /** All of the patient, the newest first. */
  invoices: Invoice[];
};

function FoldingPayments({ patientId, invoice, invoices }: FoldingProps) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const { visitId, invoiceNo } = invoice;
  const [isOpen, open] = useState(invoices.find(isDue) === invoice);
  const [wasDue, noteDue] = useState(isDue(invoice));
  // New charges unfold it. It stays open once they are paid: whoever took the money prints the receipt next.
  if (isDue(invoice) !== wasDue) {
    noteDue(!wasDue);
    if (!wasDue) open(true);
  }
  return (
    <section className={styles.payments} data-inv-payments="" data-inv-payments-visit={visitId}>
      <h5>
        <button
          type="button"
          className={styles.head}
          aria-expanded={isOpen}
          onClick={({ currentTarget }) => {
            open(!isOpen);
            unfoldedIntoView(currentTarget.closest("section"));
          }}
        >
          <span>
            {t.section}{" "}
            {invoiceNo !== null && (
              <small>
                {t.invoiceRef} <bdi dir="ltr">#{fmtInvoiceNo(invoiceNo)}</bdi>
              </small>
            )}
          </span>
          {!isOpen && <Standing invoice={invoice} />}
          <Icon name="fold" />
        </button>
      </h5>
      {isOpen && <InvoicePaymentsPanel patientId={patientId} invoice={invoice} invoices={invoices} />}
    </section>
  );
}

function Standing({ invoice }: { invoice: Invoice }) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const { remainingIqd, state } = settle(invoice.totalIqd, invoice.paidIqd);
  if (remainingIqd === 0)
    return (
      state === "settled" && (
        <b data-state="settled">
          <Icon name="tick" /> {t.settled}
        </b>
      )
    );
  return (
    <b data-state={remainingIqd < 0 ? "overpaid" : "open"}>
      {remainingIqd < 0 ? t.credit : t.remaining}{" "}
      <Money plain parts={fmtIqdParts(Math.abs(remainingIqd), isAr)} />
    </b>
  );
}
