// One patient's account: the totals, each charge with what it is for, and the payments.
import { invoicePaymentMethodLabel } from "../../../data/clinic-data/invoices.ts";
import type { PatientBillingLedger } from "../../../data/records/analytics.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { num } from "../../../data/tables/money.ts";
import { joinParts } from "../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { paymentTexts } from "../../staff-kit/payments/payment-texts.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import { Dinars } from "./Dinars.tsx";
import styles from "./PatientLedger.module.css";

type Charge = PatientBillingLedger["charges"][number];
type Entry = PatientBillingLedger["payments"][number];

/**
 * The totals at the top come from `overallTotals` and are not summed from the two lists below.
 * That is why an empty list of payments can stand under a paid total above zero.
 */
export function PatientLedger({ ledger }: { ledger: PatientBillingLedger }) {
  const t = useAnalyticsTexts();
  const { overallTotals, charges, payments } = ledger;
  const { isAr } = useStaff();
  // The ledger carries no credit, so it is worked out from these three. Say one charge of 100 is
  // unpaid and another of 50 was paid with 70: charged is 150, paid 70 and outstanding 100. Then
  // 100 - (150 - 70) leaves a credit of 20. Without an overpayment the terms cancel out to 0, and
  // the credit row is left out.
  const { totalChargedIqd, totalPaidIqd, outstandingIqd } = overallTotals;
  // This picks the sentence for an empty list of payments: none match the filter, or there are
  // none. The default holds only where the ledger leaves `hasPaid` undefined; a false that it
  // sends stays false.
  const { hasPaid = totalPaidIqd > 0 } = ledger;
  // What is owed, less the credit, is what was charged, less what was paid.
  const creditIqd = outstandingIqd - (totalChargedIqd - totalPaidIqd);
  // `|| undefined` makes React leave the attribute out. A plain false would be written as "false",
  // and a style that asks only whether the attribute is there would still apply.
  return (
    <>
      <dl className={styles.totals} data-has-credit={creditIqd > 0 || undefined}>
        <div data-ah-billing-total="charged">
          <dt>{t.ahOverallCharged}</dt>
          <dd>
            <Dinars sum={totalChargedIqd} />
          </dd>
        </div>
        <div data-ah-billing-total="paid">
          <dt>{t.ahOverallPaid}</dt>
          <dd className={styles.good}>
            <Dinars sum={totalPaidIqd} />
          </dd>
        </div>
        <div data-ah-billing-total="outstanding">
          <dt>{t.ahOverallOutstanding}</dt>
          <dd className={outstandingIqd > 0 ? styles.bad : undefined}>
            <Dinars sum={outstandingIqd} />
          </dd>
        </div>
        {creditIqd > 0 && (
          <div data-ah-billing-total="credit">
            <dt>{paymentTexts(isAr).credit}</dt>
            <dd className={styles.good}>
              <Dinars sum={creditIqd} />
            </dd>
          </div>
        )}
      </dl>
      <section className={styles.part}>
        <h3>{t.ahChargesTitle}</h3>
        {charges.length === 0 ? (
          <p>{t.ahNoCharges}</p>
        ) : (
          <ul className={styles.charges}>
            {charges.map((charge) => (
              <ChargeCard key={charge.id} charge={charge} />
            ))}
          </ul>
        )}
      </section>
      <section className={styles.part}>
        <h3>{t.ahPaymentsTitle}</h3>
        {payments.length === 0 ? (
          <p>{hasPaid ? t.ahNoMatchingPayments : t.ahNoPayments}</p>
        ) : (
          <ul className={styles.payments}>
            {payments.map((entry) => (
              <PaymentLine key={entry.id} entry={entry} />
            ))}
          </ul>
        )}
      </section>
    </>
  );
}

function ChargeCard({ charge }: { charge: Charge }) {
  const t = useAnalyticsTexts();
  // A moment near midnight falls on different days in different zones, so the date is written in
  // the clinic's zone.
  const zone = useClinicZone();
  const { createdAt, grossIqd, paidIqd, balanceIqd, items } = charge;
  // A balance of exactly 0 gets the good colour, and so does one below 0; only money still owed is
  // marked bad. The parts are elements in an array, so each needs its `key`.
  return (
    <li className={styles.charge} data-ah-billing-charge-row="">
      <div className={styles.sums}>
        <strong>{fmtDMY(createdAt, zone)}</strong>
        <p>
          {joinParts([
            <span key="gross">
              {t.ahGross} <Dinars sum={grossIqd} />
            </span>,
            <span key="paid">
              {t.ahPaid} <Dinars sum={paidIqd} />
            </span>,
            <strong
              key="balance"
              className={balanceIqd > 0 ? styles.bad : styles.good}
              data-ah-billing-charge-balance=""
            >
              {t.ahBalance} <Dinars sum={balanceIqd} />
            </strong>,
          ])}
        </p>
      </div>
      <ul>
        {items.map((item) => (
          <ItemLine key={item.id} item={item} />
        ))}
      </ul>
    </li>
  );
}

function ItemLine({ item }: { item: Charge["items"][number] }) {
  const { lang, isAr } = useStaff();
  const { kind, description, descriptionAr, qty, lineTotalIqd } = item;
  // These two kinds lower the bill. Their totals are expected as positive sums and turned negative
  // only for display: a discount of 10 goes to `Dinars` as -10. They also show no quantity.
  const isDeduction = kind === "discount" || kind === "write_off";
  return (
    <li className={styles.line} data-ah-billing-item-row="">
      <span>
        <span {...AUTO_DIR}>{inLanguage(description, descriptionAr, isAr)}</span>
        {!isDeduction && ` × ${num(lang, qty)}`}
      </span>
      <Dinars sum={isDeduction ? -lineTotalIqd : lineTotalIqd} />
    </li>
  );
}

function PaymentLine({ entry }: { entry: Entry }) {
  const { isAr } = useStaff();
  const t = useAnalyticsTexts();
  const zone = useClinicZone();
  const { recordedAt, direction, method, amountIqd } = entry;
  // Only "refund" counts as money going back; any other direction is shown as a payment. The
  // amount itself is expected without a sign, so a refund of 50 becomes -50 below and a payment
  // stays 50. `isSigned` is passed here but not for the sums of charges.
  const isRefund = direction === "refund";
  return (
    <li className={styles.line} data-ah-billing-payment-row="">
      <span>
        {joinParts([
          fmtDMY(recordedAt, zone),
          isRefund ? t.ahDirectionRefund : t.ahDirectionPayment,
          invoicePaymentMethodLabel(method, isAr),
        ])}
      </span>
      <strong className={isRefund ? styles.bad : styles.good}>
        <Dinars sum={isRefund ? -amountIqd : amountIqd} isSigned />
      </strong>
    </li>
  );
}
