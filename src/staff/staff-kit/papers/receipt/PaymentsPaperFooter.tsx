// The payments at the foot of a printed invoice.

import { invoicePaymentMethodLabel } from "../../../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../../../data/records/billing.ts";
import { fmtDateTimeInTz } from "../../../../data/tables/clinic-days.ts";
import { counted } from "../../../../data/tables/counted.ts";
import { fmtIqdParts } from "../../../../data/tables/money.ts";
import { entryKindOf, settle } from "../../../../data/tables/settlement.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { Money } from "../../payments/Money.tsx";
import { paymentTexts } from "../../payments/payment-texts.ts";
import styles from "./PaymentsPaperFooter.module.css";

/**
 * Further entries are only counted, in one last row. The sums below still include them.
 */
const MAX_ENTRIES = 12;

/**
 * `counted` chooses the form for the number. In Arabic one and two are words without a figure, so
 * 14 payments end with "وعمليتان أخريان" and 15 with "و3 عمليات أخرى".
 */
const COPY = {
  en: { more: counted("en", { one: "and {n} more entry", other: "and {n} more entries" }) },
  ar: {
    more: counted("ar", {
      one: "وعملية أخرى",
      two: "وعمليتان أخريان",
      few: "و{n} عمليات أخرى",
      other: "و{n} عملية أخرى",
    }),
  },
};

export function PaymentsPaperFooter({ invoice }: { invoice: Invoice }) {
  const { lang, isAr } = useStaff();
  const texts = paymentTexts(isAr);
  const zone = useClinicZone();
  const { payments, totalIqd, paidIqd } = invoice;
  // Stands after the hooks, because React needs the same hooks in every render, also when the
  // first payment arrives later.
  if (payments.length === 0) return null;
  // Worked out from the total and the paid sum of the invoice, not from the rows. Below zero, more
  // was paid than is owed: a total of 0 with 30,000 paid gives −30,000, shown as a credit of
  // 30,000.
  const { state, remainingIqd } = settle(totalIqd, paidIqd);
  // Zero or less up to twelve payments, and then there is no extra row.
  const left = payments.length - MAX_ENTRIES;
  // The rows keep the order of the invoice, which decides the twelve that are shown.
  return (
    <section className={styles.payments} data-inv-paper-payments="">
      <table>
        <thead>
          <tr>
            <th colSpan={3}>{texts.section}</th>
          </tr>
        </thead>
        <tbody>
          {payments.slice(0, MAX_ENTRIES).map((entry) => {
            // Becomes undefined instead of false for the row's `data-refund`: React would write
            // "false" into a data attribute, and a style that asks only for the attribute would
            // match each row.
            const isRefund = entryKindOf(entry.kind) === "refund";
            // The figure is formatted without a sign, and a refund gets its minus in front of it
            // below.
            const { amount, unit } = fmtIqdParts(Math.abs(entry.amountIqd), isAr);
            return (
              <tr key={entry.id} data-refund={isRefund || undefined}>
                <td>
                  <span dir="ltr">{fmtDateTimeInTz(entry.paidAtISO, zone)}</span>
                </td>
                <td>
                  {isRefund ? texts.refundKind : texts.paymentKind} ·{" "}
                  {invoicePaymentMethodLabel(entry.method, isAr)}
                </td>
                <td>
                  <Money parts={{ amount: isRefund ? `−${amount}` : amount, unit }} />
                </td>
              </tr>
            );
          })}
          {left > 0 && (
            <tr>
              <td colSpan={3} className={styles.more}>
                {COPY[lang].more(left)}
              </td>
            </tr>
          )}
        </tbody>
      </table>
      <p className={styles.sums} data-print-whole="">
        <span>
          {texts.paid}: <Money parts={fmtIqdParts(paidIqd, isAr)} />
        </span>
        <span>
          {remainingIqd < 0 ? texts.credit : texts.remaining}:{" "}
          <Money parts={fmtIqdParts(Math.abs(remainingIqd), isAr)} />
        </span>
        {state === "settled" && (
          <strong data-inv-paper-settled="">
            <Icon name="tick" /> {texts.settled}
          </strong>
        )}
      </p>
    </section>
  );
}
