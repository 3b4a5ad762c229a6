// What stands on a printed receipt: the payment or refund, and where it leaves the invoice.

import type { ReactNode } from "react";
import { fmtInvoiceNo, invoicePaymentMethodLabel } from "../../../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../../../data/records/billing.ts";
import { fmtDateTimeInTz } from "../../../../data/tables/clinic-days.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { fmtIqdParts } from "../../../../data/tables/money.ts";
import type { ReceiptLine } from "../../../../data/tables/settlement.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { Money } from "../../payments/Money.tsx";
import { PaperFact, PaperFacts } from "../letterhead/PaperFacts.tsx";
import { PaperFoot } from "../letterhead/PaperFoot.tsx";
import { PaperMasthead } from "../letterhead/PaperMasthead.tsx";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import styles from "./ReceiptPaper.module.css";
import { receiptTexts } from "./receipt-texts.ts";

/**
 * `line` must be made from an entry of this `invoice`: its place is printed against the number of
 * payments there.
 */
type ReceiptPaperProps = {
  invoice: Invoice;
  line: ReceiptLine;
  patientName: string;
  letterhead: Letterhead;
};

/**
 * The number, date and total come from the invoice, but the sums after the entry come from `line`.
 * The invoice's own paid sum covers later entries too: the first of four payments may leave
 * 1,000,000 although the invoice is settled by now.
 */
export function ReceiptPaper({ invoice, line, patientName, letterhead }: ReceiptPaperProps) {
  const { isAr } = useStaff();
  const zone = useClinicZone();
  const texts = receiptTexts(isAr);
  const { entry } = line;
  // Decides the title, the minus, who is named as giving and receiving, and whose name stands at
  // the foot.
  const isRefund = line.kind === "refund";
  // Formatted without its sign. A refund gets "− " before the figure, as in "− 10,000".
  const amount = fmtIqdParts(Math.abs(line.signedIqd), isAr);
  // A negative remainder is printed as a credit without its sign, while
  // `data-receipt-remaining-value` keeps the signed number. Names and notes stand in `bdi`, so
  // that an Arabic name in an English receipt, or the reverse, doesn't disturb the text around it.
  // At the foot, a recipient of only spaces counts as none. A refund then falls back to the
  // patient's name, and if that is empty too, the foot gets "" and leaves the line blank. A
  // payment passes undefined instead, which lets the foot put the clinician there.
  return (
    <div className={styles.receipt} data-refund={isRefund || undefined}>
      <PaperMasthead letterhead={letterhead}>
        <strong className={styles.kind}>{isRefund ? texts.refundTitle : texts.paymentTitle}</strong>
        <p className={styles.place}>{texts.seqOf(line.seq, invoice.payments.length)}</p>
      </PaperMasthead>

      <PaperFacts>
        <PaperFact name={texts.invoice}>
          <span dir="ltr" data-receipt-invoice-no="">
            #{fmtInvoiceNo(invoice.invoiceNo)}
          </span>
        </PaperFact>
        <PaperFact name={texts.invoiceDate}>
          <span dir="ltr">{fmtDMY(invoice.dateISO, zone)}</span>
        </PaperFact>
        <PaperFact name={texts.patient}>
          <bdi>{patientName || "—"}</bdi>
        </PaperFact>
      </PaperFacts>

      <dl className={styles.total}>
        <Row name={texts.invoiceTotal}>
          <Money parts={fmtIqdParts(invoice.totalIqd, isAr)} />
        </Row>
      </dl>

      <section className={styles.entry} data-print-whole="">
        <h3>{texts.thisEntry}</h3>
        <dl>
          <Row name={texts.amount}>
            <Money
              parts={isRefund ? { ...amount, amount: `− ${amount.amount}` } : amount}
              className={styles.amount}
              data-receipt-amount=""
            />
          </Row>
          <Row name={texts.method}>
            {invoicePaymentMethodLabel(entry.method, isAr)}
            {entry.methodNote && (
              <>
                {" — "}
                <bdi>{entry.methodNote}</bdi>
              </>
            )}
          </Row>
          <Row name={texts.when}>
            <span dir="ltr">{fmtDateTimeInTz(entry.paidAtISO, zone)}</span>
          </Row>
          <Row name={isRefund ? texts.refundedBy : texts.payer}>
            <bdi>{entry.payer || "—"}</bdi>
          </Row>
          <Row name={isRefund ? texts.refundedTo : texts.recipient}>
            <bdi>{entry.recipient || "—"}</bdi>
          </Row>
        </dl>
      </section>

      <dl className={styles.after} data-state={line.state} data-print-whole="">
        <Row name={texts.paidToDate}>
          <Money parts={fmtIqdParts(line.paidToDateIqd, isAr)} data-receipt-paid-to-date="" />
        </Row>
        <Row name={line.remainingIqd < 0 ? texts.credit : texts.remaining}>
          <Money
            parts={fmtIqdParts(Math.abs(line.remainingIqd), isAr)}
            data-receipt-remaining=""
            data-receipt-remaining-value={line.remainingIqd}
          />
        </Row>
      </dl>
      {line.state === "settled" && (
        <p className={styles.settled} data-receipt-settled="">
          <Icon name="tick" /> {texts.settled}
        </p>
      )}

      {/* Nobody at the clinic signs for a refund. */}
      <PaperFoot
        signedBy={entry.recipient.trim() || (isRefund ? patientName : undefined)}
        thanks={texts.thanks}
      />
    </div>
  );
}

/**
 * A name and its value in one `div`, which HTML allows inside a `dl`, so both can be styled as one
 * row. Being a constant, it exists only once the module has run, which is early enough because
 * `ReceiptPaper` uses it only when rendering.
 */
const Row = ({ name, children }: { name: string; children: ReactNode }) => (
  <div className={styles.row}>
    <dt>{name}</dt>
    <dd>{children}</dd>
  </div>
);
