// The payments and refunds of one invoice, with what it costs and what is left to pay.

import { useState } from "react";
import type { Invoice, Payment } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import {
  balanceOf,
  outstandingAcrossInvoices,
  settle,
  withPayments,
} from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useLostFocus } from "../../../kit/use-lost-focus.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { notifyLedgerChanged } from "../ledger/notify-ledger-changed.ts";
import { LatePaper } from "../papers/LatePaper.tsx";
import styles from "./InvoicePaymentsPanel.module.css";
import { PaymentDialog } from "./PaymentDialog.tsx";
import { PaymentRow } from "./PaymentRow.tsx";
import { PaymentTotals } from "./PaymentTotals.tsx";
import { paymentTexts } from "./payment-texts.ts";

/**
 * The panel keeps only what is open over it. The sums and the list of payments come from these
 * props on each render, so a recorded payment shows once the caller hands down the changed
 * invoices.
 */
type PanelProps = {
  patientId: Id;
  /**
   * Its `visitId` must be that of its entry in `invoices`, since that is how this invoice is left
   * out of what is owed elsewhere.
   */
  invoice: Invoice;
  /** All of the patient. */
  invoices: Invoice[];
  /** False where the invoice is printed in another way. */
  offersInvoice?: boolean;
};

/** What lies over the page, if anything. */
type Opened = { dialog?: Payment["kind"]; receiptOf?: Id; isInvoice?: boolean };

/**
 * The buttons and the rows only set `opened`, and what it holds decides which paper or dialog is
 * rendered below the list. The dialog is mounted afresh for each opening, so its fields start from
 * the sums of that moment.
 */
export function InvoicePaymentsPanel({ patientId, invoice, invoices, offersInvoice = true }: PanelProps) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const { visitId, payments } = invoice;
  // Counted from the invoice's own totals, not from the rows of the list. An unbilled invoice
  // takes no payment, and a refund needs a paid sum above 0: at 0 its button is disabled and its
  // title gives the reason.
  const sums = settle(invoice.totalIqd, invoice.paidIqd);
  // Each opening replaces the whole object instead of merging into it, so a receipt, the invoice
  // and a dialog are never open together.
  const [opened, open] = useState<Opened>({});
  const close = () => open({});
  // Once all is refunded, the button for refunds can't have the focus back.
  const record = useFocusBack(opened.dialog !== undefined);
  // Spread on the row of buttons and on the list. Both hooks share the ref of the record button,
  // so this one element serves for a closed dialog and for focus lost in either place.
  const lostFocus = useLostFocus(record);

  // The dialog gets the credit over all invoices, but the debt without this visit's. If this
  // invoice has 20,000 open and another 30,000, only the 30,000 counts as owed elsewhere. What it
  // records is merged into the patient's known invoices by `withPayments`.
  return (
    <>
      <PaymentTotals sums={sums} />
      <div className={styles.buttons} {...lostFocus}>
        <button
          ref={record}
          type="button"
          className={styles.record}
          data-tap44=""
          disabled={sums.state === "unbilled"}
          onClick={() => open({ dialog: "payment" })}
          data-inv-payments-open=""
        >
          {t.record}
        </button>
        <button
          type="button"
          className={styles.refund}
          disabled={sums.paidIqd <= 0}
          title={sums.paidIqd <= 0 ? t.refundTooLarge : undefined}
          onClick={() => open({ dialog: "refund" })}
          data-inv-refund-open=""
        >
          {t.refundShort}
        </button>
        {offersInvoice && (
          <button
            type="button"
            className={styles.action}
            onClick={() => open({ isInvoice: true })}
            data-inv-print-open=""
          >
            {t.printInvoice} <Icon name="print" />
          </button>
        )}
      </div>
      {payments.length === 0 ? (
        <p className={styles.none} data-inv-payments-empty="">
          {t.none}
        </p>
      ) : (
        <ul className={styles.list} {...lostFocus}>
          {payments.map((payment) => (
            <PaymentRow
              key={payment.id}
              payment={payment}
              patientId={patientId}
              onPrint={() => open({ receiptOf: payment.id })}
            />
          ))}
        </ul>
      )}
      {opened.isInvoice && (
        <LatePaper name="invoice" patientId={patientId} visitId={visitId} onClose={close} />
      )}
      {opened.receiptOf && (
        <LatePaper
          name="receipt"
          patientId={patientId}
          visitId={visitId}
          entryId={opened.receiptOf}
          onClose={close}
        />
      )}
      {opened.dialog && (
        <PaymentDialog
          patientId={patientId}
          invoice={invoice}
          mode={opened.dialog}
          remainingIqd={sums.remainingIqd}
          paidIqd={sums.paidIqd}
          creditIqd={balanceOf(invoices).creditIqd}
          owedElsewhereIqd={outstandingAcrossInvoices(invoices.filter((each) => each.visitId !== visitId))}
          onClose={close}
          onRecorded={(payment) => notifyLedgerChanged(patientId, (known) => withPayments(known, [payment]))}
        />
      )}
    </>
  );
}
