// What one patient was charged, has paid and still owes, and what the clinic has billed for each treatment and drug.
import { PAYMENT_FILTERS, type PaymentFilter } from "../../../data/records/analytics-filter.ts";
import { PatientPicker } from "../../staff-kit/patient-picker/PatientPicker.tsx";
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { Chip } from "../Chip.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import { BilledItems } from "./BilledItems.tsx";
import { BillingAnswer } from "./BillingAnswer.tsx";
import styles from "./PatientBilling.module.css";
import { PatientLedger } from "./PatientLedger.tsx";
import type { PatientBillingState } from "./use-patient-billing.ts";

type PatientBillingProps = {
  /**
   * The page holds this state and `usePatientBilling` makes it, so this component keeps none of
   * its own.
   */
  billing: PatientBillingState;
  /** A chief complaint narrows the figures above. Invoices know none, so these sums don't change with it. */
  hasComplaint: boolean;
  /** Reads everything on the page again. */
  onRetry: () => void;
};

/**
 * Picking and clearing both go through `pick`: clearing hands it null, and the ledger then gives
 * way to the line that asks for a patient. `BilledItems` stays in both cases, because its figures
 * don't need a patient.
 */
export function PatientBilling({ billing, hasComplaint, onRetry }: PatientBillingProps) {
  const t = useAnalyticsTexts();
  // `items` is read with or without a patient, and its question names one only when one is picked.
  // `ledger` is read only while `patient` is not null, so it must be rendered only in the branch
  // that has a patient.
  const { patient, pick, ledger, items } = billing;
  return (
    <AnalyticsCard
      title={t.ahBillingTitle}
      sub={t.ahBillingSub}
      data-screen-section="billing"
      data-ah-billing=""
    >
      {hasComplaint && <p className={styles.none}>{t.ahAllComplaints}</p>}
      <div className={styles.choices}>
        <PatientPicker
          value={patient?.id ?? ""}
          initialPatient={patient}
          onPick={pick}
          onClear={() => pick(null)}
          label={t.ahPatientLabel}
          placeholder={t.ahPatientPh}
          inputAttr="data-ah-billing-patient-input"
          clearAttr="data-ah-billing-patient-clear"
          optionAttr="data-ah-billing-patient-option"
          listboxId="ah-billing-patient-listbox"
        />
        <PaymentStatusChips chosen={billing.paymentStatus} choose={billing.choose} />
      </div>
      {patient ? (
        <BillingAnswer name="ledger" read={ledger} onRetry={onRetry}>
          {(answer) => <PatientLedger ledger={answer} />}
        </BillingAnswer>
      ) : (
        <p className={styles.none} data-ah-billing-no-patient="">
          {t.ahNoPatientSelected}
        </p>
      )}
      <BilledItems read={items} onRetry={onRetry} />
    </AnalyticsCard>
  );
}

type PaymentStatusChipsProps = { chosen: PaymentFilter; choose: (status: PaymentFilter) => void };

function PaymentStatusChips({ chosen, choose }: PaymentStatusChipsProps) {
  const t = useAnalyticsTexts();
  // The chips come from `PAYMENT_FILTERS` and look up their text here by status, so a status that
  // is added there needs a label here too.
  const labels = { all: t.ahStatusAll, outstanding: t.ahStatusOutstanding, paid: t.ahStatusPaid };
  // `chosen` is one value, so at most one chip is pressed. `aria-pressed` tells a screen reader
  // what the filling shows to the eye. Pressing the chosen chip again sets the same status and
  // doesn't clear it.
  return (
    <fieldset className={styles.status}>
      <legend className={styles.statusLabel}>{t.ahPaymentStatus}</legend>
      {PAYMENT_FILTERS.map((status) => (
        <Chip
          key={status}
          isFilled={status === chosen}
          aria-pressed={status === chosen}
          onClick={() => choose(status)}
          data-ah-payment-status={status}
        >
          {labels[status]}
        </Chip>
      ))}
    </fieldset>
  );
}
