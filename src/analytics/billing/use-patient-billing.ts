// What the patient billing section reads and what is chosen there. The page holds it, so that nothing of it is lost while
// the page shows a failure.
import { useState } from "react";
import type { AnalyticsFilter } from "../../data/records/analytics-filter.ts";
import type { Patient } from "../../data/records/patients.ts";
import type { Period } from "../period.ts";

/** What the page's filters say. "all" is left out. */
export type BillingQuestion = Period & Pick<AnalyticsFilter, "procdrug" | "clinician">;

export type PatientBillingState = ReturnType<typeof usePatientBilling>;

export function usePatientBilling(question: BillingQuestion) {
  const [patient, pick] = useState<Patient | null>(null);
  return {
    patient,
    pick,
    question,
    /** Reads both again. */
    retry: () => {},
  };
}
