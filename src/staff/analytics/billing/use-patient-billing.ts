// What the patient billing section reads and what is chosen there. The page holds it, so that nothing of it is lost while
// the page shows a failure.
import { useState } from "react";
import type { AnalyticsFilter, PaymentFilter } from "../../../data/records/analytics-filter.ts";
import type { Patient } from "../../../data/records/patients.ts";
import { useClinicRead, useClinicReadWhen } from "../../workspace/reads/use-read.ts";

export type PatientBillingState = ReturnType<typeof usePatientBilling>;

/** `question` is what the page's filters say. */
export function usePatientBilling(question: AnalyticsFilter) {
  const [patient, pick] = useState<Patient | null>(null);
  const [paymentStatus, choose] = useState<PaymentFilter>("all");
  const filter = { ...question, paymentStatus };
  const ofPatient = { ...filter, patient: patient?.id ?? "" };
  const items = useClinicRead("getBillingItemAggregate", patient ? ofPatient : filter);
  const ledger = useClinicReadWhen(patient !== null, "getPatientBillingLedger", ofPatient);
  return {
    patient,
    pick,
    paymentStatus,
    choose,
    items,
    ledger,
    /** Reads both again. */
    retry: () => {
      items.retry();
      ledger.retry();
    },
  };
}
