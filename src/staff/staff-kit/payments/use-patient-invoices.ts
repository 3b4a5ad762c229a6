import { fetchPatientInvoices } from "../../../data/clinic-data/invoices.ts";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { type Read, reloadAnswersTo, useRead } from "../../workspace/reads/use-read.ts";

/** Read again after every `notifyLedgerChanged`. A refusal is a failure, never an empty list. */
export function usePatientInvoices(patientId: Id): Read<Invoice[]> {
  const question = invoicesKey(patientId);
  const read = useRead(question, () => readPatientInvoices(patientId));
  return {
    ...read,
    retry() {
      read.retry();
      // Those elsewhere on the screen have failed too.
      reloadAnswersTo(question);
    },
  };
}

export async function readPatientInvoices(patientId: Id): Promise<Invoice[]> {
  const invoices = await fetchPatientInvoices(patientId);
  if (!invoices) throw new Error("The clinic refused the patient's invoices");
  return invoices;
}
