// On a detailed invoice: all invoices of the patient, what they owe in all, and their credit.
import type { ReactNode } from "react";
import type { MxByVisit } from "../../../../data/api/clinic/chart.ts";
import { fmtInvoiceNo } from "../../../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../../../data/records/billing.ts";
import type { Id } from "../../../../data/records/session.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { fmtIqdParts } from "../../../../data/tables/money.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { totalIqdOf } from "../../ledger/ledger-lines.ts";
import type { VisitInvoiceSummary } from "../../ledger/visit-invoices.ts";
import { Money } from "../../payments/Money.tsx";
import { paymentTexts } from "../../payments/payment-texts.ts";
import { PaperFact, PaperFacts } from "../letterhead/PaperFacts.tsx";
import styles from "./InvoicePaper.module.css";
import { accountOf } from "./invoice-sums.ts";

/**
 * These rows and the end of the paper are one group of the table, which is never split. If the end stood after the table,
 * Chromium would print it alone on the last page of a long list.
 */
const LAST_ROWS = 3;

type InvoiceHistoryProps = {
  /** The newest first. */
  history: VisitInvoiceSummary[];
  /**
   * The amounts of the rows are summed from these items, not taken from `invoices`.
   */
  mx: MxByVisit;
  /**
   * Needed only for the account. Without them the list of visits is still shown.
   */
  invoices: Invoice[] | undefined;
  /**
   * The visit whose invoice this paper is; its row gets the mark `data-shown`.
   */
  shownId: Id;
  /** What ends the paper. */
  children: ReactNode;
};

/**
 * Splits the rows between two table bodies. Of five visits, `slice(0, -3)` puts the first two into
 * the body that may break across pages, and `slice(-3)` puts the other three into the last one,
 * with the end of the paper. Of two visits the first body stays empty and both stand in the last,
 * so no row is lost or shown twice.
 */
export function InvoiceHistory({ history, mx, invoices = [], shownId, children }: InvoiceHistoryProps) {
  const { t, isAr } = useStaff();
  const zone = useClinicZone();
  const account = accountOf(invoices);
  const money = (dinars: number) => <Money parts={fmtIqdParts(dinars, isAr)} plain />;
  // Keeps the order of `history`, newest first, so the rows that stay with the end of the paper
  // are the oldest. A visit without items says so in words instead of showing a sum of zero. For
  // other visits `data-shown` is undefined, which leaves the attribute out.
  const rows = history.map(({ visitId, invoiceNo, dateIso, itemCount }) => (
    <tr key={visitId} data-shown={visitId === shownId || undefined}>
      <td>
        <span dir="ltr">{fmtInvoiceNo(invoiceNo)}</span>
      </td>
      <td>
        <span dir="ltr">{fmtDMY(dateIso, zone)}</span>
      </td>
      <td>{itemCount > 0 ? money(totalIqdOf(mx, visitId)) : t.finNoBill}</td>
    </tr>
  ));
  // The last cell spans all three columns, so a new column in the head needs a wider `colSpan`
  // here. `children` stand outside the condition on `account`: the paper gets its end even when
  // there is no account to show. Credit has a line only when it is above zero.
  return (
    <section data-inv-history="">
      <h3 className={styles.heading}>{t.invHistory}</h3>
      <table className={styles.table} data-inv-visits="">
        <thead>
          <tr>
            <th>{t.invNumber}</th>
            <th>{t.invDate}</th>
            <th>{t.invAmount}</th>
          </tr>
        </thead>
        <tbody>{rows.slice(0, -LAST_ROWS)}</tbody>
        <tbody data-print-whole="">
          {rows.slice(-LAST_ROWS)}
          <tr>
            <td className={styles.end} colSpan={3}>
              {account && (
                <div className={styles.account} data-inv-account="">
                  <h4>{t.invAccount}</h4>
                  <PaperFacts>
                    <PaperFact name={t.invAccCharged}>{money(account.chargedIqd)}</PaperFact>
                    <PaperFact name={t.invAccPaid}>{money(account.paidIqd)}</PaperFact>
                    <PaperFact name={t.invAccOutstanding}>{money(account.owedIqd)}</PaperFact>
                    {account.creditIqd > 0 && (
                      <PaperFact name={paymentTexts(isAr).credit}>{money(account.creditIqd)}</PaperFact>
                    )}
                  </PaperFacts>
                </div>
              )}
              {children}
            </td>
          </tr>
        </tbody>
      </table>
    </section>
  );
}
