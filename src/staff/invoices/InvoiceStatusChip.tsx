/*
 * Shows an invoice's status as a small labelled chip, whose colours come from CSS variables and
 * whose status is also set as a data attribute.
 */
import { staffChipStyle } from "../../kit/staff-row/staff-row.tsx";
import styles from "./InvoiceStatusChip.module.css";
import type { InvoiceStatus } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

/**
 * Made once for all chips, since it doesn't depend on the status.
 */
const LOOK = staffChipStyle("var(--status-ink)", "var(--status-ground)", "var(--status-line)");

/** Of a status that this page doesn't know, it says only that there is an invoice. */
export function InvoiceStatusChip({ status }: { status: string }) {
  const t = useInvoiceTexts();
  // The open index type lets any string be looked up, while satisfies makes the type check fail if
  // a known status has no label.
  const labels: { [status: string]: string } = {
    empty: t.invStEmpty,
    partial: t.invStPartial,
    paid: t.invStPaid,
    overpaid: t.invStOverpaid,
    unpaid: t.invStUnpaid,
  } satisfies Record<InvoiceStatus, string>;
  return (
    <span className={styles.chip} style={{ ...LOOK, fontSize: 11 }} data-inv-status={status}>
      {labels[status] ?? t.invStInvoiced}
    </span>
  );
}
