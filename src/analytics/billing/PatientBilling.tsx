/*
 * Shows the full name of the patient held in the billing state that the page passes in. That
 * patient is null until one is picked, and the card then has its title but no content.
 */
import { AnalyticsCard } from "../AnalyticsCard.tsx";
import { useAnalyticsTexts } from "../use-analytics-texts.ts";
import type { PatientBillingState } from "./use-patient-billing.ts";

type PatientBillingProps = {
  billing: PatientBillingState;
  /** Reads everything on the page again. */
  onRetry: () => void;
};

export function PatientBilling({ billing }: PatientBillingProps) {
  const t = useAnalyticsTexts();
  return (
    <AnalyticsCard
      title={t.ahBillingTitle}
      sub={t.ahBillingSub}
      data-screen-section="billing"
      data-ah-billing=""
    >
      {billing.patient?.fullName}
    </AnalyticsCard>
  );
}
