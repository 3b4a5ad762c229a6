// The printed receipt of one payment or refund.
import { useEffect, useState } from "react";
import type { Id } from "../../../../data/records/session.ts";
import { inLanguage } from "../../../../data/tables/in-language.ts";
import { receiptFor } from "../../../../data/tables/settlement.ts";
import { useClinicRead } from "../../../workspace/reads/use-read.ts";
import { useStaff } from "../../../workspace/staff-context.tsx";
import { notifyLedgerChanged } from "../../ledger/notify-ledger-changed.ts";
import { usePatientInvoices } from "../../payments/use-patient-invoices.ts";
import { PaperActions, PaperChoice, PaperChoices } from "../frame/PaperActions.tsx";
import { PaperDialog } from "../frame/PaperDialog.tsx";
import { PaperMessage } from "../frame/PaperMessage.tsx";
import { usePaperReading } from "../frame/use-paper-reading.ts";
import { LetterheadUnread } from "../letterhead/LetterheadUnread.tsx";
import { useLetterhead } from "../letterhead/use-letterhead.ts";
import { ReceiptPaper } from "./ReceiptPaper.tsx";
import { receiptTexts } from "./receipt-texts.ts";

type PaymentReceiptProps = { patientId: Id; visitId: Id; entryId: Id; onClose: () => void };

/**
 * Finds one entry within the invoice of its visit. The whole invoice is needed, since the entry's
 * place and the sums after it depend on the other entries.
 */
export function PaymentReceipt({ patientId, visitId, entryId, onClose }: PaymentReceiptProps) {
  const { isAr } = useStaff();
  const texts = receiptTexts(isAr);
  const patient = useClinicRead("getPatient", patientId);
  const invoices = usePatientInvoices(patientId);
  const letterhead = useLetterhead();
  // The patient and the invoices must be there before a receipt is shown. The letterhead stands
  // apart: if it can't be read, the receipt still appears, with a notice among the actions.
  const reading = usePaperReading([patient, invoices], [letterhead.header]);
  const [isEconomy, setEconomy] = useState(false);

  const name = inLanguage(patient.value?.fullName, patient.value?.fullNameAr, isAr);
  const invoice = invoices.value?.find((other) => other.visitId === visitId);
  // Undefined while the invoices are unread, when the visit has no invoice, and when the entry
  // isn't in it.
  const line = invoice && receiptFor(invoice.totalIqd, invoice.payments, entryId);
  // A missing line means a deleted entry only after the reads are done. During loading or after a
  // failure it says nothing.
  const isGone = reading.isDone && !line;
  // The screen under the paper still shows it.
  useEffect(() => {
    if (isGone) notifyLedgerChanged(patientId);
  }, [isGone, patientId]);
  // Until there is a line, the title is that of a payment.
  const title = line?.kind === "refund" ? texts.refundTitle : texts.paymentTitle;
  // The order of the cases matters: a failed read is told first, then loading, so "missing" is
  // said only of an entry that was looked for and not found. Printing needs the line, finished
  // reads and a ready letterhead. `readAgain` goes to the button too, so that a change by a
  // colleague is on the sheet before it is printed.
  return (
    <PaperDialog
      kind="receipt"
      label={texts.title}
      paper="A5"
      economy={isEconomy}
      onClose={onClose}
      sheet={{ "data-receipt-kind": line?.kind }}
      actions={
        <PaperActions
          title={name ? `${title} · ${name}` : title}
          print={{
            label: texts.printReceipt,
            isReady: !!line && reading.isDone && letterhead.isReady,
            readAgain: reading.readAgain,
            "data-receipt-print": "",
          }}
          close={{ label: texts.close, onClose, "data-btn": "back" }}
        >
          <PaperChoices>
            <PaperChoice isOn={isEconomy} onPress={() => setEconomy(!isEconomy)}>
              {texts.mono}
            </PaperChoice>
          </PaperChoices>
          <LetterheadUnread letterhead={letterhead} />
        </PaperActions>
      }
    >
      {reading.failed ? (
        <PaperMessage onRetry={reading.retry} data-receipt-missing="">
          {texts.loadFailed}
        </PaperMessage>
      ) : reading.isLoading ? (
        <PaperMessage>…</PaperMessage>
      ) : invoice && line ? (
        <ReceiptPaper invoice={invoice} line={line} patientName={name} letterhead={letterhead} />
      ) : (
        <PaperMessage data-receipt-missing="">{texts.missing}</PaperMessage>
      )}
    </PaperDialog>
  );
}
