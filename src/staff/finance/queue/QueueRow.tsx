// A patient in the list of the billing desk. The invoices are read while the row is in view. The row has room for them
// from the start, so that it doesn't push the others away under somebody's finger.
import { memo, useEffect, useRef } from "react";
import { invoicesKey } from "../../../data/offline/read-policy.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Patient } from "../../../data/records/patients.ts";
import type { Id } from "../../../data/records/session.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import { fmtClock } from "../../../data/tables/dates.ts";
import { fmtInvoiceNo } from "../../../data/tables/invoice-words.ts";
import { fmtExactMoney } from "../../../data/tables/money.ts";
import { balanceOf } from "../../../data/tables/settlement.ts";
import { createTurns } from "../../../data/turns.ts";
import { useInView } from "../../../kit/list-window/use-in-view.ts";
import { isSecondPress } from "../../../kit/second-press.ts";
import { STAFF_ROW_CLASS } from "../../../kit/staff-row/staff-row.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { CreditBadge, OwedBadge } from "../../staff-kit/payments/PatientBalanceBadge.tsx";
import { paymentTexts } from "../../staff-kit/payments/payment-texts.ts";
import { readPatientInvoices } from "../../staff-kit/payments/use-patient-invoices.ts";
import { visitCount } from "../../staff-kit/visit-count.ts";
import { type Read, useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { Initial } from "../Initial.tsx";
import styles from "./QueueRow.module.css";
import type { QueueRow as Row } from "./queue-rows.ts";

const COPY = {
  en: { bookedAs: "Booked as" },
  ar: { bookedAs: "الحجز باسم" },
};

const READS_AT_ONCE = 4;
/** In pixels. */
const AHEAD = 150;

const inTurn = createTurns(READS_AT_ONCE);

type QueueRowProps = Row & { isOpened: boolean; onOpen: (patient: Patient) => void };

export const QueueRow = memo(function QueueRow(props: QueueRowProps) {
  const { patient, name, bookedAs, arrivedAt, isOpened, onOpen } = props;
  const { t, lang, isAr } = useStaff();
  const zone = useClinicZone();
  const [row, isInView] = useInView<HTMLLIElement>(AHEAD);
  // On a phone the opened patient takes the place of the list, whose amounts have to be right when it comes back.
  const { last: invoices, failure } = useInvoicesInTurn(patient.id, isInView || isOpened);
  const billed = invoices?.filter(({ lineCount }) => lineCount > 0);
  const last = billed?.[0];
  const { owedIqd, creditIqd } = balanceOf(invoices ?? []);
  const total = billed?.reduce((sum, { totalIqd }) => sum + totalIqd, 0) ?? 0;
  return (
    <li ref={row}>
      <button
        type="button"
        className={`${STAFF_ROW_CLASS} ${styles.row}`}
        data-btn="card"
        data-fin-queue-row={patient.id}
        aria-current={isOpened || undefined}
        onClick={(event) => void (isSecondPress(event) || onOpen(patient))}
      >
        <Initial patient={patient} />
        <span className={styles.who}>
          <span className={styles.line}>
            <span className={styles.name} {...AUTO_DIR}>
              {name || t.rbUnnamed}
            </span>
            {total > 0 && <span className={styles.total}>{fmtExactMoney(lang, total / 1000)}</span>}
          </span>
          {bookedAs && (
            <span className={styles.bookedAs}>
              {COPY[lang].bookedAs} <bdi {...AUTO_DIR}>{bookedAs}</bdi>
            </span>
          )}
          <span className={styles.line}>
            {arrivedAt && (
              <span className={styles.arrived}>
                {/* Whoever comes early didn't arrive at the time of their booking. */}
                {t.finArrivedTag} {arrivedAt <= clinicNow() && fmtClock(lang, arrivedAt, zone)}
              </span>
            )}
            <span className={styles.visits}>{invoices && visitCount[lang](invoices.length)}</span>
            <OwedBadge owedIqd={owedIqd} size="sm" />
          </span>
        </span>
        <span className={styles.last} data-fin-last-inv={last && ""}>
          {/* There is no room for both, and the opened patient shows the last invoice too. */}
          {creditIqd > 0 ? (
            <CreditBadge creditIqd={creditIqd} size="sm" />
          ) : last ? (
            <>
              {t.invLast} <bdi dir="ltr">{fmtInvoiceNo(last.invoiceNo)}</bdi>
              <span className={styles.total}>{fmtExactMoney(lang, last.totalIqd / 1000)}</span>
            </>
          ) : (
            (billed && t.finNoBill) || (failure !== undefined && paymentTexts(isAr).billUnread)
          )}
        </span>
      </button>
    </li>
  );
});

/** The last answer stays while they aren't needed. */
function useInvoicesInTurn(patientId: Id, isNeeded: boolean): Read<Invoice[]> {
  const isWanted = useRef(false);
  useEffect(() => {
    isWanted.current = isNeeded;
    return () => {
      isWanted.current = false;
    };
  }, [isNeeded]);
  const read = () =>
    inTurn(
      () => isWanted.current,
      () => readPatientInvoices(patientId),
    );
  return useRead(isNeeded ? invoicesKey(patientId) : null, read);
}
