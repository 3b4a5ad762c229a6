/*
 * Lists invoices as a column head over rows, where each row is one button that hands its whole
 * InvoiceRow to the caller. Nothing is read or kept here: the rows come in as props, and language,
 * texts and time zone come from hooks. Head and rows are separate elements rather than a real
 * table, so they line up only while both keep the same column order and the same "comfortable"
 * size.
 */
import { fmtInvoiceNo } from "../../data/clinic-data/invoices.ts";
import { fmtDMY } from "../../data/tables/dates.ts";
import { fmtExactMoneyParts } from "../../data/tables/money.ts";
import { isSecondPress } from "../../kit/second-press.ts";
import {
  STAFF_ROW_CLASS,
  StaffRowStyle,
  staffHeadBand,
  staffHeadCell,
  staffRowBox,
} from "../../kit/staff-row/staff-row.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Money } from "../staff-kit/payments/Money.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import { InvoiceStatusChip } from "./InvoiceStatusChip.tsx";
import styles from "./InvoiceTable.module.css";
import { type InvoiceRow, invoiceRowStatus, isBilled } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

type InvoiceTableProps = { rows: InvoiceRow[]; onOpen: (row: InvoiceRow) => void };

export function InvoiceTable({ rows, onOpen }: InvoiceTableProps) {
  const { lang } = useStaff();
  const t = useInvoiceTexts();
  const zone = useClinicZone();
  // The order must match the order of the cells in each row below, since nothing else ties a name
  // to its cell. "end" aligns the three money columns. The names also serve as React keys, so two
  // columns can't share a text.
  const columns = [
    [t.invColNo],
    [t.invColPatient],
    [t.invColDate],
    [t.invColLines],
    [t.invColTotal, "end"],
    [t.invColPaid, "end"],
    [t.invColRemaining, "end"],
    [t.invColStatus],
  ] as const;
  return (
    <div className={styles.scroll} data-inv-scroll="">
      <StaffRowStyle />
      <div className={styles.head} style={staffHeadBand("comfortable")} aria-hidden="true">
        {columns.map(([name, align]) => (
          <span key={name} style={staffHeadCell(align)}>
            {name}
          </span>
        ))}
      </div>
      <ul className={styles.rows}>
        {rows.map((row) => {
          // Gives false for a row that isn't billed, which React renders as an empty cell, so a
          // visit without lines shows no sum instead of a zero. The formatter is handed thousands
          // of dinars: 50250 goes in as 50.25.
          const money = (dinars: number) =>
            isBilled(row) && <Money parts={fmtExactMoneyParts(lang, dinars / 1000)} />;
          // A press that isSecondPress reports stops at the || and doesn't open the row. The
          // data-none marks become undefined, and so leave no attribute, when there is an amount;
          // paid and remaining count a negative amount as none too, the total only an exact 0.
          return (
            <li key={row.visitId}>
              <button
                type="button"
                className={`${STAFF_ROW_CLASS} ${styles.row}`}
                style={staffRowBox("comfortable", false)}
                onClick={(event) => void (isSecondPress(event) || onOpen(row))}
                data-inv-row={row.visitId}
              >
                <bdi className={styles.number} dir="ltr">
                  {fmtInvoiceNo(row.invoiceNo)}
                </bdi>
                <span className={styles.name} {...AUTO_DIR}>
                  {row.patientName}
                </span>
                <span className={styles.number}>{fmtDMY(row.dateISO, zone)}</span>
                <span className={styles.number}>{row.lineCount}</span>
                <span className={styles.total} data-none={row.totalIqd === 0 || undefined}>
                  {money(row.totalIqd)}
                </span>
                <span
                  className={styles.paid}
                  data-none={row.paidIqd <= 0 || undefined}
                  data-inv-paid={row.visitId}
                >
                  {money(row.paidIqd)}
                </span>
                <span
                  className={styles.remaining}
                  data-none={row.remainingIqd <= 0 || undefined}
                  data-inv-remaining={row.visitId}
                >
                  {money(row.remainingIqd)}
                </span>
                <span className={styles.status}>
                  <InvoiceStatusChip status={invoiceRowStatus(row)} />
                </span>
              </button>
            </li>
          );
        })}
      </ul>
    </div>
  );
}
