// Who is being billed, what they owe, and the papers to print.

import type { Patient } from "../../../data/records/patients.ts";
import { isGone } from "../../../data/requests/request-errors.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtInvoiceNo } from "../../../data/tables/invoice-words.ts";
import { fmtExactMoney } from "../../../data/tables/money.ts";
import { conditionOf } from "../../../data/tables/patient-condition.ts";
import { formatPhoneDisplay } from "../../../data/tables/phones.ts";
import card from "../../../kit/card.module.css";
import { Icon } from "../../../kit/Icon.tsx";
import { joinParts } from "../../../kit/join-parts.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { grandTotal } from "../../staff-kit/ledger/ledger-lines.ts";
import type { Ledger } from "../../staff-kit/ledger/use-mx-editor.ts";
import { lastInvoice } from "../../staff-kit/ledger/visit-invoices.ts";
import { PrintPapers } from "../../staff-kit/papers/PrintPapers.tsx";
import { PatientBalanceBadge } from "../../staff-kit/payments/PatientBalanceBadge.tsx";
import { WhenRead } from "../../staff-kit/sections/SectionCard.tsx";
import { visitCount } from "../../staff-kit/visit-count.ts";
import type { Read } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { Initial } from "../Initial.tsx";
import styles from "./PatientHeader.module.css";

/**
 * The ledger must be that of the same patient, because the balance and the papers go by its
 * patientId.
 */
type PatientHeaderProps = { patient: Read<Patient>; listed?: Patient; ledger: Ledger; onBack: () => void };

/**
 * The way back is drawn in every state, so that a patient who is missing or still loading can be
 * left too. A click that counts as a second press doesn't go back.
 */
export function PatientHeader({ patient, listed, ledger, onBack }: PatientHeaderProps) {
  const { t } = useStaff();
  // What was read wins over the list's row, which only fills the head until the read is there.
  // Missing is asked first: a patient who is gone may still stand in the list, and the row would
  // otherwise hide the notice.
  const known = isMissing(patient) ? undefined : (patient.last ?? listed);
  return (
    <section className={`${card.card} ${styles.header}`} data-fin-patient-header="">
      <button
        type="button"
        className={styles.back}
        data-btn="back"
        data-fin-back=""
        onClick={(event) => isSecondPress(event) || onBack()}
      >
        <Icon name="back" />
        {t.finBackQueue}
      </button>
      {known ? <Known patient={known} ledger={ledger} /> : <Unknown patient={patient} />}
    </section>
  );
}

/** The link is an old one, or was opened at another clinic. */
export const isMissing = ({ last, failure }: Read<Patient>): boolean => last === undefined && isGone(failure);

/**
 * Stands in for the head while there is neither a read patient nor a row from the list, as after a
 * reload.
 */
function Unknown({ patient }: { patient: Read<Patient> }) {
  const { t } = useStaff();
  // Loading and other failures are left to WhenRead. It has nothing to wrap, since a patient who
  // has been read is shown by Known instead.
  if (!isMissing(patient)) return <WhenRead reads={[patient]}>{null}</WhenRead>;
  return (
    <div className={styles.who}>
      <div role="alert">
        <h2>{t.pvNotFoundTitle}</h2>
        <p>{t.pvNotFoundBody}</p>
      </div>
    </div>
  );
}

/**
 * Draws the head from whatever is there: the name at once, the visits and sums as their reads come
 * in.
 */
function Known({ patient, ledger }: { patient: Patient; ledger: Ledger }) {
  const { t, lang, isAr } = useStaff();
  const { mobilePhone } = patient;
  const visits = ledger.visits.last;
  const mx = ledger.mx.last;
  // The sum needs both reads. With only one of them it stays 0 and its row is left out, so that no
  // half-read amount is taken for the bill.
  const total = visits && mx ? grandTotal(mx, visits) : 0;
  // Null until both reads are there, and then the papers get no visit. An invoice without items
  // has its row left out below, but its visit still goes to the papers.
  const last = visits && mx ? lastInvoice(visits, mx) : null;
  // The heading takes a tabIndex of -1 because FinanceScreen moves the focus there when a patient
  // is opened. It finds the heading through data-fin-patient-header, so the two have to change
  // together.
  return (
    <>
      <div className={styles.who}>
        <Initial patient={patient} />
        <div>
          <h2 tabIndex={-1}>
            <span {...AUTO_DIR}>{inLanguage(patient.fullName, patient.fullNameAr, isAr) || t.rbUnnamed}</span>
            <PatientBalanceBadge patientId={ledger.patientId} />
          </h2>
          <p>
            {joinParts([
              conditionOf(patient, lang),
              visits && visitCount[lang](visits.length),
              mobilePhone && <span dir="ltr">{formatPhoneDisplay(mobilePhone)}</span>,
            ])}
          </p>
        </div>
      </div>
      <div className={styles.money}>
        <dl aria-busy={ledger.visits.isLoading || ledger.mx.isLoading}>
          {total > 0 && (
            <div>
              <dt>{t.mxTotal}</dt>
              <dd data-testid="fin-grand">{fmtExactMoney(lang, total)}</dd>
            </div>
          )}
          {last !== null && last.itemCount > 0 && (
            <div data-fin-open-inv="">
              <dt>
                {t.invLast} <bdi dir="ltr">{fmtInvoiceNo(last.invoiceNo)}</bdi>
              </dt>
              <dd>{fmtExactMoney(lang, last.mxTotal)}</dd>
            </div>
          )}
        </dl>
        <PrintPapers patientId={ledger.patientId} visitId={last?.visitId} />
      </div>
    </>
  );
}
