// One payment or refund: how much, how, when and between whom.

import { invoicePaymentMethodLabel } from "../../../data/clinic-data/invoices.ts";
import { isPendingId } from "../../../data/offline/read-policy.ts";
import type { Payment } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtDateTimeInTz } from "../../../data/tables/clinic-days.ts";
import { fmtIqdParts } from "../../../data/tables/money.ts";
import { entryKindOf } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { Money } from "./Money.tsx";
import { PaymentMenu } from "./PaymentMenu.tsx";
import styles from "./PaymentRow.module.css";
import { paymentTexts } from "./payment-texts.ts";

/**
 * Printing is left to the parent through onPrint, while deleting is handled in the row's own menu,
 * which is why the row needs patientId.
 */
type PaymentRowProps = { payment: Payment; patientId: Id; onPrint: () => void };

/**
 * Shows one entry from top to bottom: signed amount, method and time, the two sides, note, pending
 * mark and actions. The payer comes before the recipient as stored, and a refund has them swapped
 * already when it is entered, so nothing is swapped here.
 */
export function PaymentRow({ payment, patientId, onPrint }: PaymentRowProps) {
  const { isAr, isOwnerView } = useStaff();
  const t = paymentTexts(isAr);
  const zone = useClinicZone();
  const { id, method, methodNote, payer, recipient } = payment;
  // The chip, the sign and the data attribute all go by this value and not by payment.kind, so
  // they can't disagree.
  const kind = entryKindOf(payment.kind);
  // A pending entry is one that still waits to reach the clinic. It can't be printed and gets no
  // menu, as both need an entry that the clinic knows.
  const isPending = isPendingId(id);
  const { amount, unit } = fmtIqdParts(payment.amountIqd, isAr);
  // The sign comes from the kind, not from the number: a refund of 25,000 reads −25,000 and a
  // payment of the same sum +25,000. It is joined to the digits and not to the unit, so the two
  // stay together.
  const signed = { amount: (kind === "refund" ? "−" : "+") + amount, unit };
  // The line with the sides appears as soon as one of them is named, with a dash for the other.
  // Each name is in its own bdi, so an Arabic and a Latin name side by side keep their order.
  return (
    <li
      className={styles.row}
      data-inv-payment-row={id}
      data-inv-payment-kind={kind}
      data-inv-payment-pending={isPending ? "1" : undefined}
    >
      <p className={styles.amount}>
        <span data-inv-payment-kind-chip="">{kind === "refund" ? t.refundKind : t.paymentKind}</span>{" "}
        <Money parts={signed} />
      </p>
      <div className={styles.facts}>
        <p>
          {joinParts([
            <span key="method" data-inv-payment-chip={method}>
              {invoicePaymentMethodLabel(method, isAr)}
            </span>,
            <bdi key="time" dir="ltr">
              {fmtDateTimeInTz(payment.paidAtISO, zone)}
            </bdi>,
          ])}
        </p>
        {(payer || recipient) && (
          <p>
            <bdi>{payer || "—"}</bdi> {t.by} <bdi>{recipient || "—"}</bdi>
          </p>
        )}
        {methodNote && (
          <p>
            <span {...AUTO_DIR}>{methodNote}</span>
          </p>
        )}
        {isPending && (
          <p className={styles.pending}>
            <strong data-inv-payment-pending-chip="">{t.pending}</strong> {t.pendingHint}
          </p>
        )}
      </div>
      <div className={styles.actions}>
        <button
          type="button"
          className={styles.action}
          disabled={isPending}
          onClick={onPrint}
          data-inv-receipt-print={id}
        >
          {t.printReceipt} <Icon name="print" />
        </button>
        {isOwnerView && !isPending && <PaymentMenu payment={payment} patientId={patientId} />}
      </div>
    </li>
  );
}
