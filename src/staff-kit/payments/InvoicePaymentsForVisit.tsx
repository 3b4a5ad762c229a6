// The payments of one visit's invoice; nothing for a visit that has none.
import type { Invoice } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import styles from "./InvoicePaymentsPanel.module.css";
import { InvoicePaymentsPanel } from "./InvoicePaymentsPanel.tsx";
import { paymentTexts } from "./payment-texts.ts";

type ForVisitProps = { patientId: Id; visitId: Id; invoices: Read<Invoice[]> };

export function InvoicePaymentsForVisit({ patientId, visitId, invoices }: ForVisitProps) {
  const { isAr } = useStaff();
  const t = paymentTexts(isAr);
  const invoice = invoices.value?.find((each) => each.visitId === visitId);
  if (invoice)
    return <InvoicePaymentsPanel patientId={patientId} invoice={invoice} change={invoices.change} />;
  if (invoices.isLoading) {
    return (
      <p className={styles.loading} aria-busy="true" data-inv-payments-loading="">
        {t.loading}
      </p>
    );
  }
  if (invoices.value) return null;
  // No alert: every visit of the patient says this at the same moment.
  return (
    <div className={styles.failed} data-inv-payments-error="">
      <p>{t.readFailed}</p>
      <button type="button" className={styles.action} onClick={invoices.retry}>
        {t.retry}
      </button>
    </div>
  );
}
