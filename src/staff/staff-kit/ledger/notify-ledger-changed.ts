import type { MxByVisit } from "../../../data/api/clinic/chart.ts";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import { type Charge, invoicesWith, ledgerWith } from "../../../data/offline/writes/policy/charges.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { changeAnswersTo, keyOfRead, reloadAnswersTo } from "../../workspace/reads/use-read.ts";

/**
 * To be called when a patient's charges or payments have changed: whatever shows their invoices reads them again. With
 * `change` it shows at once what the write did to them.
 */
export function notifyLedgerChanged(patientId: Id, change?: (invoices: Invoice[]) => Invoice[]): void {
  const question = invoicesKey(patientId);
  if (change) changeAnswersTo(question, change);
  else reloadAnswersTo(question);
}

/** Shows what was charged, in the ledger and on the invoices. */
export function showCharges(patientId: Id, charges: Charge[]): void {
  changeAnswersTo<MxByVisit>(keyOfRead("getMx", patientId), (mx) => ledgerWith(mx, charges));
  notifyLedgerChanged(patientId, (invoices) => invoicesWith(invoices, charges));
}
