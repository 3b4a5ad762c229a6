import { fetchPatientInvoices } from "../../../data/clinic-data/invoices.ts";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { type Read, useRead } from "../../workspace/reads/use-read.ts";

/** Read again after every `notifyLedgerChanged`. A refusal is a failure, never an empty list. */
export const usePatientInvoices = (patientId: Id): Read<Invoice[]> =>
  useRead(invoicesKey(patientId), () => readPatientInvoices(patientId));

export async function readPatientInvoices(patientId: Id): Promise<Invoice[]> {
  const invoices = await fetchPatientInvoices(patientId);
  if (!invoices) throw new Error("The clinic refused the patient's invoices");
  return invoices;
}
