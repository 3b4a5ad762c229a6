// One invoice with its lines and payments. Its figures are those of the patient's invoices, which payments change at once;
// until they are read, those of the list.

import { fmtInvoiceNo } from "../../../data/clinic-data/invoices.ts";
import type { Invoice } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtIqdParts } from "../../../data/tables/money.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { canPrint, NoPrinter } from "../../staff-kit/papers/frame/NoPrinter.tsx";
import { pageRule } from "../../staff-kit/papers/frame/paper-sizes.ts";
import { usePaperReading } from "../../staff-kit/papers/frame/use-paper-reading.ts";
import { UnreadPayments } from "../../staff-kit/payments/InvoicePaymentsForVisit.tsx";
import { InvoicePaymentsPanel } from "../../staff-kit/payments/InvoicePaymentsPanel.tsx";
import { Money } from "../../staff-kit/payments/Money.tsx";
import { paymentTexts } from "../../staff-kit/payments/payment-texts.ts";
import { usePatientInvoices } from "../../staff-kit/payments/use-patient-invoices.ts";
import { ReadFailure } from "../../workspace/reads/ReadFailure.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { InvoiceStatusChip } from "../InvoiceStatusChip.tsx";
import { type InvoiceRow, invoiceRowStatus } from "../invoice-rows.ts";
import { useInvoiceTexts } from "../use-invoice-texts.ts";
import styles from "./InvoiceDetailDialog.module.css";
import { InvoiceLines } from "./InvoiceLines.tsx";
import { useInvoicePrint } from "./use-invoice-print.ts";

type InvoiceDetailDialogProps = {
  /**
   * The row as it was when pressed. It isn't updated while the dialog is open, so it serves as
   * identity and stand-by, not as the current state.
   */
  inv: InvoiceRow;
  /** Gets the invoice as it is now: undefined if that isn't known, null if it no longer exists. */
  onClose: (now: Invoice | null | undefined) => void;
  /**
   * The caller closes the dialog itself before it goes to the patient; onClose isn't called on
   * this way.
   */
  onOpenPatient: (patientId: Id) => void;
};

/**
 * Reads all invoices of the patient and picks out this one by its visit. Three states follow:
 * found, gone (read, but not among them) and unread. They decide what is shown, whether Print is
 * enabled and what onClose gets. Payments appear only when the invoice is found.
 */
export function InvoiceDetailDialog({ inv, onClose, onOpenPatient }: InvoiceDetailDialogProps) {
  const { t: shared, isAr, showFailure } = useStaff();
  const t = useInvoiceTexts();
  const zone = useClinicZone();
  const { patientId, patientName, visitId } = inv;
  const read = usePatientInvoices(patientId);
  const patient = useClinicRead("getPatient", patientId);
  // The || lets an empty name fall back to the listed one as well, not only a patient who hasn't
  // been read.
  const name = inLanguage(patient.value?.fullName, patient.value?.fullNameAr, isAr) || patientName;
  // Undefined has two meanings, not read yet and no longer there; read.value tells them apart.
  const invoice = read.value?.find((each) => each.visitId === visitId);
  // Without a network, this device's copy may be older than the invoice, which is then unread, not gone.
  const isBeyondCopy = !invoice && read.signals.servedFromCache;
  // Dropping the value turns "not found" into "unread", so the dialog neither calls the invoice
  // deleted nor reports null on closing. The failure text makes the parts below show a failed read
  // instead of endless loading.
  const invoices = isBeyondCopy ? { ...read, value: undefined, failure: "not in the copy" } : read;
  // Status, date and total come from here, so they show the list's figures at once and change when
  // the patient's invoices arrive. The number and the line count are taken from inv and stay
  // fixed.
  const now = invoice ?? inv;
  const number = fmtInvoiceNo(inv.invoiceNo);
  // Print has to wait for this: the paper shows the patient's name as well as the invoice, so both
  // are handed over to be read again.
  const reading = usePaperReading([read], [patient]);
  // The first argument must be true before anything is printed: reading is done and the invoice
  // still exists. If it was deleted meanwhile, nothing goes to the printer. The sheet ref sits on
  // the frame below, and isPrinting keeps the button disabled meanwhile.
  const { sheet, isPrinting, print } = useInvoicePrint(
    reading.isDone && invoice !== undefined,
    reading.readAgain,
    () => showFailure(shared.staffLoadFailed),
  );
  // One message is enough where the lines say it.
  const linesFailed = inv.lineCount > 0 && invoices.value === undefined && invoices.failure !== undefined;

  // On closing, an unread value gives undefined, a found invoice itself, and a list without it
  // null. An empty list is truthy, so a patient left with no invoices also yields null, and the
  // screen reads its list again. UnreadPayments is held back when the lines already report the
  // failure: with lineCount 1 they do, with 0 the payments have to.
  return (
    <Layer
      kind="dialog"
      onClose={() => onClose(invoices.value && (invoice ?? null))}
      className={styles.dialog}
      aria-label={`${t.invDetailTitle} ${number}`}
      data-inv-overlay=""
    >
      <LayerFrame
        ref={sheet}
        title={
          <span className={styles.title}>
            <ReceiptIcon />
            <span>
              {t.invDetailTitle} <bdi dir="ltr">{number}</bdi>
            </span>
            <InvoiceStatusChip status={invoiceRowStatus(now)} />
          </span>
        }
        lede={
          <>
            <strong className={styles.patient} {...AUTO_DIR}>
              {name}
            </strong>
            {fmtDMY(now.dateISO, zone)}
          </>
        }
        close={{
          "aria-label": t.invClose,
          "data-inv-close": "",
          "data-inv-noprint": "",
          "data-first-focus": "",
        }}
        className={styles.body}
        foot={
          <div className={styles.foot}>
            <p className={styles.total}>
              {t.invGrand}
              <Money data-inv-detail-total="" parts={fmtIqdParts(now.totalIqd, isAr)} />
            </p>
            <div className={styles.buttons} data-inv-noprint="" data-print-hide="">
              <button
                type="button"
                data-btn="back"
                onClick={() => onOpenPatient(patientId)}
                data-inv-open-patient=""
              >
                {t.invOpenPatient} <Icon name="onward" />
              </button>
              <button
                type="button"
                data-btn="back"
                disabled={!canPrint() || !invoice || isPrinting}
                aria-busy={isPrinting}
                onClick={print}
                data-inv-print=""
              >
                {t.invPrint} <Icon name="print" />
              </button>
              <NoPrinter />
            </div>
          </div>
        }
        data-inv-print-root=""
      >
        <style>{pageRule("A4")}</style>
        {invoice && (
          <div data-inv-noprint="" data-print-hide="">
            <ReadFailure reads={[read]} mark="data-inv-old" />
          </div>
        )}
        <InvoiceLines lineCount={inv.lineCount} invoice={invoice} read={invoices} />
        {invoice && read.value ? (
          <section className={styles.payments} data-inv-payments="" data-inv-payments-visit={visitId}>
            <h3>{paymentTexts(isAr).section}</h3>
            <InvoicePaymentsPanel
              patientId={patientId}
              invoice={invoice}
              invoices={read.value}
              offersInvoice={false}
            />
          </section>
        ) : (
          !linesFailed && <UnreadPayments invoices={invoices} />
        )}
      </LayerFrame>
    </Layer>
  );
}

const ReceiptIcon = () => <Icon name="bill" />;
