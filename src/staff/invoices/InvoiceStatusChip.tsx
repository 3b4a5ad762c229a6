import { staffChipStyle } from "../../kit/staff-row/staff-row.tsx";
import styles from "./InvoiceStatusChip.module.css";
import type { InvoiceStatus } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

const LOOK = staffChipStyle("var(--status-ink)", "var(--status-ground)", "var(--status-line)");

export function InvoiceStatusChip({ status }: { status: InvoiceStatus }) {
  const t = useInvoiceTexts();
  const labels: Record<InvoiceStatus, string> = {
    empty: t.invStEmpty,
    partial: t.invStPartial,
    paid: t.invStPaid,
    overpaid: t.invStOverpaid,
    unpaid: t.invStUnpaid,
  };
  return (
    <span className={styles.chip} style={{ ...LOOK, fontSize: 11 }} data-inv-status={status}>
      {labels[status]}
    </span>
  );
}
