import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtIqd, fmtIqdParts } from "../../../data/tables/money.ts";
import { outstandingAcrossInvoices } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Money } from "./Money.tsx";
import styles from "./PatientBalanceBadge.module.css";
import { usePatientInvoices } from "./use-patient-invoices.ts";

/** What the patient still owes. Nothing shows for somebody who owes nothing. */
export function PatientBalanceBadge({ patientId, size }: { patientId: Id; size?: BadgeSize }) {
  const { value: invoices } = usePatientInvoices(patientId);
  return <BalanceBadge invoices={invoices} size={size} />;
}

type BadgeSize = "md" | "sm";

/** For what has read the patient's invoices already. */
export function BalanceBadge({ invoices = [], size = "md" }: { invoices?: Invoice[]; size?: BadgeSize }) {
  const { t, isAr } = useStaff();
  const owed = outstandingAcrossInvoices(invoices);
  if (owed <= 0) return null;
  return (
    <span
      className={styles.badge}
      role="img"
      aria-label={`${t.billingBalanceBadgeAria}: ${fmtIqd(owed, isAr)}`}
      data-size={size}
      data-role="billing-balance-badge"
      data-balance-iqd={owed}
    >
      <Icon name="money" />
      <span data-money-kind="outstanding">{t.billingOutstanding}</span>
      <Money plain parts={fmtIqdParts(owed, isAr)} />
    </span>
  );
}
