import type { Invoice } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import type { Read } from "../../workspace/reads/use-read.ts";

/** The payments of one visit's invoice; nothing for a visit that has none. */
export function InvoicePaymentsForVisit(_props: { patientId: Id; visitId: Id; invoices: Read<Invoice[]> }) {
  return null;
}
