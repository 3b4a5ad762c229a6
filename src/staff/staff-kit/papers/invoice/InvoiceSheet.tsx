// The printed invoice of a visit. Its items can be corrected on the paper. Nothing is printed before all of it has been
// read and every correction is saved.
import { useState } from "react";
import { flushSync } from "react-dom";
import { fmtInvoiceNo } from "../../../../data/clinic-data/invoices.ts";
import { isPendingId } from "../../../../data/offline/read-policy.ts";
import type { Id } from "../../../../data/records/session.ts";
import { fmtDMY } from "../../../../data/tables/dates.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { ListReadState } from "../../../workspace/reads/ListReadState.tsx";
import { useClinicRead, verdictOf } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { useClinicZone } from "../../../workspace/use-clinic-zone.ts";
import { useChargedInvoices } from "../../ledger/use-charged-invoices.ts";
import { lastInvoice, summariseVisitInvoices } from "../../ledger/visit-invoices.ts";
import { laterPages } from "../frame/later-pages.ts";
import { PaperActions, PaperChoice, PaperChoices, PaperHint } from "../frame/PaperActions.tsx";
import { PaperDialog } from "../frame/PaperDialog.tsx";
import { PaperMessage } from "../frame/PaperMessage.tsx";
import { usePaperReading } from "../frame/use-paper-reading.ts";
import { LetterheadUnread } from "../letterhead/LetterheadUnread.tsx";
import { useLetterhead } from "../letterhead/use-letterhead.ts";
import { DocumentButtons } from "./DocumentButtons.tsx";
import { EditButtons } from "./EditButtons.tsx";
import { InvoicePaper } from "./InvoicePaper.tsx";
import styles from "./InvoiceSheet.module.css";
import { withCharges } from "./invoice-sums.ts";
import { useItemEdits } from "./use-item-edits.ts";

/**
 * The reading text answers a press on print or export that comes too early. The unread text stands
 * in the paper's place with a button to try again.
 */
const COPY = {
  en: {
    mode: "Mode",
    reading: "One moment — this invoice hasn’t been read completely yet.",
    unread: "Part of this invoice couldn’t be read. It can’t be printed without it.",
  },
  ar: {
    mode: "النمط",
    reading: "لحظة — لم تكتمل قراءة هذه الفاتورة بعد.",
    unread: "تعذّرت قراءة جزء من هذه الفاتورة، ولا يمكن طباعتها بدونه.",
  },
};

/** The visits that can be chosen, newest first. */
const MAX_CHOICES = 8;

/**
 * A null visitId asks for the last invoice. The id is a wish for the opening: once an invoice is
 * chosen in the sheet, that choice goes first.
 */
type InvoiceSheetProps = { patientId: Id; visitId: Id | null; onClose: () => void };

/** Opened without a visit, or with one that is gone, it shows the patient's last invoice. */
export function InvoiceSheet({ patientId, visitId, onClose }: InvoiceSheetProps) {
  const { t, lang, isAr, showFailure } = useStaff();
  const zone = useClinicZone();
  const patient = useClinicRead("getPatient", patientId);
  const visits = useClinicRead("getVisits", patientId);
  const mx = useClinicRead("getMx", patientId);
  // The invoices get the reads of visits and items handed in, so both work from the same answers
  // as the paper.
  const invoices = useChargedInvoices({ patientId, visits, mx });
  const letterhead = useLetterhead();
  // The four reads of the patient go in together, so a failure or a fresh reading concerns the
  // paper as a whole. The letterhead is handed over separately.
  const reading = usePaperReading([patient, visits, mx, invoices], [letterhead.header]);

  const [isDetailed, setDetailed] = useState(false);
  const [isEconomy, setEconomy] = useState(false);
  // Null until the first complete reading, then the visit on the paper. From there on neither a
  // newer visit nor another visitId replaces it.
  const [chosenId, setChosenId] = useState<Id | null>(null);
  // The edits may outlast a change of visit, so they get the setter to bring back the visit that
  // needs attention, such as one with a price that is no number.
  const edits = useItemEdits({ patientId, mx, invoices, showVisit: setChosenId });

  // The paper needs these three together. The invoices are not among them, so the items can be
  // shown while the sums are still being read.
  const records =
    patient.value && visits.value && mx.value
      ? { patient: patient.value, visits: visits.value, mx: mx.value }
      : null;
  const all = records ? summariseVisitInvoices(records.visits, records.mx) : [];
  const find = (id: Id | null) => all.find((summary) => summary.visitId === id);
  // The clinic gives a visit that was made here another id.
  const isGone = chosenId !== null && !isPendingId(chosenId) && !find(chosenId);
  // The order is the chosen visit, the one asked for, then the last one. A chosen visit that is
  // gone gives null instead of falling through, or print would put out another patient visit's
  // invoice unnoticed. A pending id does fall through, as it disappears when the clinic assigns
  // its own.
  const shown = isGone
    ? null
    : (find(chosenId) ?? find(visitId) ?? (records && lastInvoice(records.visits, records.mx)));
  // What somebody has seen on the paper gives way to no other invoice by itself.
  if (reading.isDone && shown && shown.visitId !== chosenId) setChosenId(shown.visitId);
  // After a save the earlier answers hold old prices, so isReadAgain has to be true as well before
  // the paper counts as complete.
  const isReady = reading.isDone && letterhead.isReady && edits.isReadAgain;
  const name = records ? inLanguage(records.patient.fullName, records.patient.fullNameAr, isAr) : "…";
  // The loose comparison covers both no invoice and an invoice without a number. The empty text is
  // dropped from the line for later pages.
  const number = shown?.invoiceNo == null ? "" : fmtInvoiceNo(shown.invoiceNo);

  /** Before anything is printed or exported. */
  function finish(): boolean {
    // Unsaved changes are named first, even if the reading is unfinished too, because waiting
    // would not help with them.
    if (edits.isUnsaved || !isReady) {
      if (edits.isUnsaved) edits.refuse();
      else showFailure(COPY[lang].reading);
      return false;
    }
    // React would otherwise put off the update until after the handler, and the input boxes would
    // still be on the page when it is printed. Nothing is lost here, since unsaved changes have
    // returned above.
    flushSync(edits.leave);
    return true;
  }

  // Printing and the files share finish, so both refuse under the same conditions. The files also
  // need an invoice number. The list of visits appears as soon as one other than the shown visit
  // exists, which includes the case that the shown one was deleted. The note about the device's
  // copies gives way to a failed read, which has its own message on the paper.
  const actions = (
    <PaperActions
      title={name}
      print={{
        label: t.invPrintAction,
        isReady: isReady && shown !== null,
        finish,
        readAgain: reading.readAgain,
        "data-inv-print": "",
      }}
      close={{ label: t.cancel, onClose }}
      more={
        <DocumentButtons
          patientId={patientId}
          visitId={shown?.visitId ?? null}
          isAvailable={shown?.invoiceNo != null}
          prepare={finish}
        />
      }
    >
      <PaperChoices label={COPY[lang].mode}>
        <PaperChoice isOn={!isDetailed} onPress={() => setDetailed(false)} data-inv-mode="compact">
          {t.invModeCompact}
        </PaperChoice>
        <PaperChoice isOn={isDetailed} onPress={() => setDetailed(true)} data-inv-mode="detailed">
          {t.invModeDetailed}
        </PaperChoice>
        <span className={styles.divider} />
        <PaperChoice isOn={isEconomy} onPress={() => setEconomy(!isEconomy)}>
          {t.invMono}
        </PaperChoice>
      </PaperChoices>
      {all.some((summary) => summary.visitId !== shown?.visitId) && (
        <PaperChoices label={t.invTitle}>
          {all.slice(0, MAX_CHOICES).map((summary) => (
            <PaperChoice
              key={summary.visitId}
              isOn={summary.visitId === shown?.visitId}
              onPress={() => setChosenId(summary.visitId)}
              data-inv-pick={summary.visitId}
            >
              <span dir="ltr">
                {summary.invoiceNo !== null && `${fmtInvoiceNo(summary.invoiceNo)} · `}
                {fmtDMY(summary.dateIso, zone)}
              </span>
            </PaperChoice>
          ))}
        </PaperChoices>
      )}
      {shown && shown.itemCount > 0 && <EditButtons edits={edits} />}
      <PaperHint>{t.invPrintHint}</PaperHint>
      <LetterheadUnread letterhead={letterhead} />
      {reading.copied && !reading.failed && (
        <ListReadState
          verdict={verdictOf(reading.copied, 1)}
          scope="invoice"
          isAr={isAr}
          onRetry={reading.retry}
          compact
        />
      )}
    </PaperActions>
  );

  // Closing by Escape or the ground passes through the check for unsaved changes, unlike the
  // Cancel button in the actions. withCharges puts the current items over the invoices, so a
  // corrected price reaches the sums before the invoices are read again. The message for no
  // invoice is left out after a failed read, because then nobody knows whether there is one.
  return (
    <PaperDialog
      kind="invoice"
      label={t.invTitle}
      paper={isDetailed ? "A4" : "A5"}
      economy={isEconomy}
      printStyles={laterPages(...[letterhead.name, name, number].filter(Boolean))}
      onClose={() => (edits.isUnsaved ? edits.refuse() : onClose())}
      actions={actions}
    >
      {reading.failed && <PaperMessage onRetry={reading.retry}>{COPY[lang].unread}</PaperMessage>}
      {records && shown && (
        <InvoicePaper
          patient={records.patient}
          letterhead={letterhead}
          shown={shown}
          mx={records.mx}
          invoices={invoices.value && withCharges(invoices.value, records.mx)}
          history={isDetailed ? all : null}
          edits={edits}
        />
      )}
      {!shown && !reading.failed && (
        <PaperMessage>{records ? (isGone ? t.invGone : t.invNoInvoices) : "…"}</PaperMessage>
      )}
    </PaperDialog>
  );
}
