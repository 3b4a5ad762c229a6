import { invoicesKey } from "../../data/offline/read-policy.ts";
import type { Id } from "../../data/records/session.ts";
import { reloadAnswersTo } from "../../workspace/reads/use-read.ts";

/** To be called when a patient's charges or payments have changed: whatever shows their invoices reads them again. */
export const notifyLedgerChanged = (patientId: Id): void => reloadAnswersTo(invoicesKey(patientId));
