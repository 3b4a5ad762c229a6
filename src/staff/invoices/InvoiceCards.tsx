// The invoices where the table has no room.
import { fmtInvoiceNo } from "../../data/clinic-data/invoices.ts";
import { fmtDMY } from "../../data/tables/dates.ts";
import { fmtExactMoneyParts } from "../../data/tables/money.ts";
import { joinParts } from "../../kit/join-parts.tsx";
import { isSecondPress } from "../../kit/second-press.ts";
import { STAFF_ROW_CLASS, StaffRowStyle, staffRowBox } from "../../kit/staff-row/staff-row.tsx";
import { AUTO_DIR } from "../../shell/boot/language.ts";
import { Money } from "../staff-kit/payments/Money.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import { useClinicZone } from "../workspace/use-clinic-zone.ts";
import styles from "./InvoiceCards.module.css";
import { InvoiceStatusChip } from "./InvoiceStatusChip.tsx";
import { type InvoiceRow, invoiceRowStatus, isBilled } from "./invoice-rows.ts";
import { useInvoiceTexts } from "./use-invoice-texts.ts";

type InvoiceCardsProps = { rows: InvoiceRow[]; onOpen: (row: InvoiceRow) => void };

/**
 * Each card is one button that opens its invoice, and a press that isSecondPress recognises does
 * nothing. The visit's id in data-inv-row is what the list uses to find the row that was left, so
 * it must stay on the button. The total shows only for a billed row, and a total of 0 is marked
 * with data-none; for other amounts the attribute is left out. The line with the payments needs at
 * least one invoice line and something paid or remaining.
 */
export function InvoiceCards({ rows, onOpen }: InvoiceCardsProps) {
  const { t: shared, lang } = useStaff();
  const zone = useClinicZone();
  return (
    <ul className={styles.cards}>
      <StaffRowStyle />
      {rows.map((row) => (
        <li key={row.visitId}>
          <button
            type="button"
            className={`${STAFF_ROW_CLASS} ${styles.card}`}
            style={staffRowBox("comfortable", true)}
            onClick={(event) => void (isSecondPress(event) || onOpen(row))}
            data-inv-row={row.visitId}
          >
            <span className={styles.line}>
              <span className={styles.name} {...AUTO_DIR}>
                {row.patientName}
              </span>
              <InvoiceStatusChip status={invoiceRowStatus(row)} />
            </span>
            <span className={styles.line}>
              <span className={styles.facts}>
                {joinParts([
                  row.invoiceNo && fmtInvoiceNo(row.invoiceNo),
                  fmtDMY(row.dateISO, zone),
                  row.lineCount > 0 ? shared.invLinesWord(row.lineCount) : null,
                ])}
              </span>
              {isBilled(row) && (
                <Money
                  className={styles.total}
                  data-none={row.totalIqd === 0 || undefined}
                  parts={fmtExactMoneyParts(lang, row.totalIqd / 1000)}
                />
              )}
            </span>
            {row.lineCount > 0 && (row.paidIqd > 0 || row.remainingIqd > 0) && <PaidLine row={row} />}
          </button>
        </li>
      ))}
    </ul>
  );
}

/**
 * Shows what was paid out of the total, and what remains only if that is above 0. With 50,000 paid
 * of 75,000 it adds the remaining 25,000; once nothing remains, the first part stands alone.
 */
function PaidLine({ row }: { row: InvoiceRow }) {
  const { lang } = useStaff();
  const t = useInvoiceTexts();
  // Rows hold whole dinars while the formatter is given thousands, so 75,000 is passed as 75. The
  // total on the card is divided the same way, and the two must stay in step.
  const money = (dinars: number) => <Money plain parts={fmtExactMoneyParts(lang, dinars / 1000)} />;
  return (
    <span className={styles.paidLine} data-inv-paidline={row.visitId}>
      <span>
        {money(row.paidIqd)} {t.invPaidOfTotal} {money(row.totalIqd)}
      </span>
      {row.remainingIqd > 0 && (
        <span className={styles.remaining}>
          {t.invColRemaining} {money(row.remainingIqd)}
        </span>
      )}
    </span>
  );
}
