// What stands on a printed invoice, from the clinic's letterhead to the signature.

import type { MxByVisit } from "../../../../data/api/clinic/chart.ts";
import { fmtInvoiceNo } from "../../../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../../../data/records/billing.ts";
import type { Patient } from "../../../../data/records/patients.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { fmtIqdParts } from "../../../../data/tables/money.ts";
import { formatPhoneDisplay } from "../../../../data/tables/phones.ts";
import { Icon } from "../../../../kit/Icon.tsx";
import { joinParts } from "../../../../kit/join-parts.tsx";
import { AUTO_DIR } from "../../../../shell/boot/language.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { allLinesOf, totalIqdOf } from "../../ledger/ledger-lines.ts";
import type { VisitInvoiceSummary } from "../../ledger/visit-invoices.ts";
import { Money } from "../../payments/Money.tsx";
import { PaperFact, PaperFacts } from "../letterhead/PaperFacts.tsx";
import { PaperFoot } from "../letterhead/PaperFoot.tsx";
import { PaperMasthead } from "../letterhead/PaperMasthead.tsx";
import type { Letterhead } from "../letterhead/use-letterhead.ts";
import { PaymentsPaperFooter } from "../receipt/PaymentsPaperFooter.tsx";
import { InvoiceHistory } from "./InvoiceHistory.tsx";
import { InvoiceItems } from "./InvoiceItems.tsx";
import styles from "./InvoicePaper.module.css";
import { hasPayments, paidState } from "./invoice-sums.ts";
import type { ItemEdits } from "./use-item-edits.ts";

/**
 * The one word of this paper that isn't among the shared texts.
 */
const COPY = { en: { age: "Age" }, ar: { age: "العمر" } };

type InvoicePaperProps = {
  patient: Patient;
  letterhead: Letterhead;
  /**
   * Its visitId picks the items, the total and the invoice with the payments.
   */
  shown: VisitInvoiceSummary;
  /**
   * Both the table and the total read the items of the visit from here, so the two can't drift
   * apart.
   */
  mx: MxByVisit;
  /** Of the patient; undefined while they can't be read. */
  invoices: Invoice[] | undefined;
  /** All of the patient, the newest first. Only on the detailed invoice. */
  history: VisitInvoiceSummary[] | null;
  /**
   * Only passed on to the items. The total below them stays the stored one until a correction
   * reaches `mx`.
   */
  edits: ItemEdits;
};

/**
 * Puts the paper together from two sources. What was done and its total come from `mx`, and what
 * was paid comes from `invoices`. The second may be missing, and the paper then stands without its
 * payment parts.
 */
export function InvoicePaper(props: InvoicePaperProps) {
  const { patient, letterhead, shown, mx, invoices, history, edits } = props;
  const { t, lang, isAr } = useStaff();
  // The calendar day of a moment depends on the zone: 22:00 UTC is already the next day at UTC+3.
  const zone = useClinicZone();
  // Undefined while the invoices can't be read, and also when none of them belongs to this visit.
  const invoice = invoices?.find(({ visitId }) => visitId === shown.visitId);
  // One condition for both the badge and the list of payments, so an invoice on which nothing was
  // paid gets neither.
  const paid = invoice && hasPayments(invoice) ? invoice : null;
  // Placed exactly once: inside the last table group of the history on a detailed invoice,
  // otherwise straight after the payments. Placed after the history instead, it could be printed
  // alone on a last page.
  const foot = <PaperFoot thanks={t.invThanks} />;
  // Without a number the line under the title is left out, while the fact below still stands and
  // leaves the wording to fmtInvoiceNo. The age is compared with null rather than tested for
  // truth, so a baby of age 0 still gets "Age 0". The complaint is left out when it holds nothing
  // but spaces. The total, the badge and the note on the source are marked to stay together in
  // print.
  return (
    <div className={styles.paper}>
      <PaperMasthead letterhead={letterhead}>
        <strong className={styles.title}>{t.invTitle}</strong>
        {shown.invoiceNo !== null && (
          <p className={styles.ordinal}>
            {t.invOrdinal} <span dir="ltr">#{fmtInvoiceNo(shown.invoiceNo)}</span>
          </p>
        )}
      </PaperMasthead>
      <PaperFacts>
        <PaperFact name={t.invNumber}>
          <span dir="ltr" data-inv-number="">
            {fmtInvoiceNo(shown.invoiceNo)}
          </span>
        </PaperFact>
        <PaperFact name={t.invDate}>
          <span dir="ltr">{fmtDMY(shown.dateIso, zone)}</span>
        </PaperFact>
        <PaperFact name={t.invPatient}>
          <span {...AUTO_DIR}>{inLanguage(patient.fullName, patient.fullNameAr, isAr)}</span>
          <small>
            {joinParts([
              patient.age === null ? null : `${COPY[lang].age} ${patient.age}`,
              patient.sex === "female" ? t.female : t.male,
              patient.mobilePhone && (
                <span className={styles.phone} dir="ltr">
                  <Icon name="call" /> {formatPhoneDisplay(patient.mobilePhone)}
                </span>
              ),
            ])}
          </small>
        </PaperFact>
      </PaperFacts>
      {shown.chiefComplaint.trim() && (
        <p className={styles.complaint}>
          <span>{t.vd_chief}:</span> <bdi>{shown.chiefComplaint}</bdi>
        </p>
      )}
      <InvoiceItems items={allLinesOf(mx, shown.visitId)} edits={edits} />
      <div className={styles.total} data-print-whole="">
        <div className={styles.sum} data-inv-tail="">
          <span>{t.invTotal}</span>
          <Money parts={fmtIqdParts(totalIqdOf(mx, shown.visitId), isAr)} />
        </div>
        {paid && <PaidBadge invoice={paid} />}
        <p className={styles.source}>{t.invSourceMx}</p>
      </div>
      {paid && <PaymentsPaperFooter invoice={paid} />}
      {history ? (
        <InvoiceHistory history={history} mx={mx} invoices={invoices} shownId={shown.visitId}>
          {foot}
        </InvoiceHistory>
      ) : (
        foot
      )}
    </div>
  );
}

/**
 * Rendered only for an invoice with payments; the caller has checked that.
 */
function PaidBadge({ invoice }: { invoice: Invoice }) {
  const { t } = useStaff();
  const state = paidState(invoice);
  // Without a state there is no text to show, so the badge is left out.
  if (!state) return null;
  // Keyed by the answers of paidState. The same key goes into `data-inv-status`, so the mark
  // doesn't change with the language.
  const texts = { settled: t.invSettled, partial: t.invPartial, unpaid: t.invUnpaid };
  return (
    <p className={styles.badge} data-inv-status={state}>
      {texts[state]}
    </p>
  );
}
