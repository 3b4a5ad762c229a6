/*
 * Shows how a patient stands over all their invoices, as a badge for debt and a badge for credit.
 * The patient's badge reads the invoices, has them summed up once and hands each sum to a badge of
 * its own. Those two do no reading and render nothing for a sum of 0 or less, so other views can
 * use them with a sum they already have, as the payment dialog does with the credit.
 */
import type { Id } from "../../../data/records/session.ts";
import { fmtIqd, fmtIqdParts } from "../../../data/tables/money.ts";
import { balanceOf } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Money } from "./Money.tsx";
import styles from "./PatientBalanceBadge.module.css";
import { paymentTexts } from "./payment-texts.ts";
import { usePatientInvoices } from "./use-patient-invoices.ts";

type BadgeSize = "md" | "sm";

/**
 * What the patient still owes, and beside it what they have paid too much. Nothing shows where both are 0, so it says when
 * that isn't known.
 */
export function PatientBalanceBadge({ patientId, size }: { patientId: Id; size?: BadgeSize }) {
  const { isAr } = useStaff();
  const { value: invoices, failure } = usePatientInvoices(patientId);
  // While the first read is under way there is neither value nor failure, and nothing shows.
  // Invoices that are known are used even if there is a failure beside them.
  if (!invoices) {
    return failure !== undefined && <span className={styles.unread}>{paymentTexts(isAr).billUnread}</span>;
  }
  const { owedIqd, creditIqd } = balanceOf(invoices);
  return (
    <>
      <OwedBadge owedIqd={owedIqd} size={size} />
      <CreditBadge creditIqd={creditIqd} size={size} />
    </>
  );
}

/**
 * With the role of an image, the badge is announced by its label alone, as one phrase, and not by
 * its icon and parts.
 */
export function OwedBadge({ owedIqd, size = "md" }: { owedIqd: number; size?: BadgeSize }) {
  const { t, isAr } = useStaff();
  if (owedIqd <= 0) return null;
  return (
    <span
      className={styles.badge}
      role="img"
      aria-label={`${t.billingBalanceBadgeAria}: ${fmtIqd(owedIqd, isAr)}`}
      data-size={size}
      data-role="billing-balance-badge"
      data-balance-iqd={owedIqd}
    >
      <Icon name="money" />
      <span data-money-kind="outstanding">{t.billingOutstanding}</span>
      <Money plain parts={fmtIqdParts(owedIqd, isAr)} />
    </span>
  );
}

/**
 * Has the same form as the badge for debt, but no icon and no attribute with the raw sum.
 */
export function CreditBadge({ creditIqd, size = "md" }: { creditIqd: number; size?: BadgeSize }) {
  const { isAr } = useStaff();
  const { credit } = paymentTexts(isAr);
  if (creditIqd <= 0) return null;
  return (
    <span
      className={styles.credit}
      role="img"
      aria-label={`${credit}: ${fmtIqd(creditIqd, isAr)}`}
      data-size={size}
      data-role="billing-credit-badge"
    >
      <span data-money-kind="credit">{credit}</span>
      <Money plain parts={fmtIqdParts(creditIqd, isAr)} />
    </span>
  );
}
