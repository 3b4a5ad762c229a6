// Records a payment or a refund on the invoice of one visit.
import { type FormEvent, useRef, useState } from "react";
import { fmtInvoiceNo } from "../../../data/clinic-data/invoices.ts";
import { isSame } from "../../../data/is-same.ts";
import type { Invoice, Payment } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { fmtDMY } from "../../../data/tables/dates.ts";
import { inLanguage } from "../../../data/tables/in-language.ts";
import { fmtIqd, fmtIqdParts, inDinars } from "../../../data/tables/money.ts";
import { isDoubtfulAmount, readAmount } from "../../../data/tables/typed-number.ts";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { LayerFrame } from "../../../kit/layers/LayerFrame.tsx";
import { useFocusBack } from "../../../kit/use-focus-back.ts";
import { useIsHere } from "../../../kit/use-is-here.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { AUTO_DIR } from "../../../shell/boot/language.ts";
import { useWarnWhileOpen } from "../../workspace/drafts.tsx";
import { useClinicRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { notifyLedgerChanged } from "../ledger/notify-ledger-changed.ts";
import { PriceQuestion } from "../ledger/PriceQuestion.tsx";
import { useAmountQuestion } from "../ledger/use-amount-question.ts";
import { Money } from "./Money.tsx";
import { CreditBadge } from "./PatientBalanceBadge.tsx";
import styles from "./PaymentDialog.module.css";
import { PaymentFields } from "./PaymentFields.tsx";
import { newPayment, proposedAmount, readPayment, type TypedPayment } from "./payment-entry.ts";
import { type PaymentTexts, paymentTexts } from "./payment-texts.ts";
import { useRecordPayment } from "./use-record-payment.ts";

const COPY = {
  en: {
    mayBeSecond: "Recorded. Your earlier try may have been recorded too: check the list of payments.",
    visit: "Visit of",
  },
  ar: {
    mayBeSecond: "تم التسجيل. ربما سُجّلت محاولتك السابقة أيضاً، فراجع قائمة الدفعات.",
    visit: "زيارة",
  },
};

/** The field of each fault that isn't about the amount. */
const FIELDS: Partial<Record<keyof PaymentTexts, string>> = { needMixed: "note", badTime: "when-time" };

type PaymentDialogProps = {
  patientId: Id;
  invoice: Pick<Invoice, "visitId" | "invoiceNo" | "dateISO">;
  mode: Payment["kind"];
  /**
   * Below 0 when more was paid than the invoice costs.
   */
  remainingIqd: number;
  paidIqd: number;
  /** What the patient has paid too much, on whichever invoice. */
  creditIqd: number;
  /** What the patient owes on other invoices. */
  owedElsewhereIqd: number;
  onClose: () => void;
  /** Also called when the dialog was closed before the answer came. */
  onRecorded: (payment: Payment) => void;
};

/**
 * Submitting runs `save`: it reads the fields, asks about a doubtful amount, sends the entry and
 * then reports the outcome. The person may close the dialog while the answer is on its way, so
 * each outcome has a way to be told without it.
 */
export function PaymentDialog(props: PaymentDialogProps) {
  const { patientId, invoice, mode, remainingIqd, paidIqd, onClose, onRecorded } = props;
  const { lang, isAr, session, showToast, showFailure } = useStaff();
  const t = paymentTexts(isAr);
  const zone = useClinicZone();
  const isRefund = mode === "refund";
  // A refund whose answer was lost may be in the newer sum already. It can be sent again all the same.
  const [paidBeforeTry, notePaid] = useState(0);
  // Say 5000 was paid and a refund of 5000 is sent, but its answer is lost. The refreshed invoice
  // may then show 0 paid. The 5000 noted before the try remains the limit, so the same refund
  // still passes the check.
  const refundableIqd = Math.max(paidBeforeTry, paidIqd);
  // The entry as the dialog proposes it: all that was paid for a refund, or all that is left for a
  // payment. It is kept beside `typed` to tell what the person has changed.
  const [first, setFirst] = useState(() => {
    const { fullName, fullNameAr } = session.clinician;
    const amountIqd = isRefund ? paidIqd : remainingIqd;
    return newPayment({ kind: mode, amountIqd, clinicSide: inLanguage(fullName, fullNameAr, isAr) });
  });
  const [typed, setTyped] = useState(first);
  const [fault, say] = useState("");
  const thousands = useAmountQuestion(typed.amount);
  const saveButton = useFocusBack(thousands.isAsked);
  const { busy, run } = useOneWrite();
  // When another sum turns out to be owed, the proposal follows it, but only in a field that still
  // holds the old one. With 100,000 proposed and 60,000 now owed, an untouched field changes,
  // while a typed 40,000 stays.
  const record = useRecordPayment(patientId, invoice.visitId, remainingIqd, (owedIqd) => {
    if (isRefund) return;
    const amount = proposedAmount(owedIqd);
    // The starting entry moves too, or the new proposal would count as something the person typed.
    setFirst({ ...first, amount });
    setTyped((last) => (last.amount === first.amount ? { ...last, amount } : last));
  });
  // The device keeps what is being sent. Method and time are soon chosen again.
  const { method, when } = first;
  // Method and time are taken from `first` on both sides of the comparison, so changing just these
  // gives no warning. A changed amount, note or name does.
  useWarnWhileOpen(!busy && !isSame({ ...typed, method, when }, first));
  const isHere = useIsHere();
  const frame = useRef<HTMLDivElement>(null);

  /** The fields rest while the entry is being sent, so that the answer is about what they show. */
  const change = (changes: Partial<TypedPayment>) => busy || setTyped((last) => ({ ...last, ...changes }));

  // Takes the entry as an argument and not from the state, because `answer` calls it before its
  // change is rendered. `isMeant` skips the question about the amount.
  const save = (typed: TypedPayment, isMeant: boolean) =>
    run(async () => {
      // A string is the key of the text that says what is wrong. Nothing is sent then, and the
      // focus goes to the field at fault, which is the amount unless `FIELDS` names another.
      const entry = readPayment(typed, { paidIqd: refundableIqd, zone });
      if (typeof entry === "string") {
        say(t[entry]);
        const field = `[data-inv-payment-${FIELDS[entry] ?? "amount"}]`;
        return frame.current?.querySelector<HTMLElement>(field)?.focus();
      }
      say("");
      const ofIqd = isRefund ? paidIqd : remainingIqd;
      // Ends this save without sending. The answer to the question starts a new one.
      if (!isMeant && isDoubtfulAmount(entry.amountIqd, ofIqd)) return thousands.ask();
      // Must come before the sending: while that is awaited, the invoice may be read again with
      // the refund already taken off.
      notePaid(refundableIqd);
      const outcome = await record(entry);
      if ("refusal" in outcome) {
        // What the invoice shows may be out of date, or the clinic may have this payment.
        notifyLedgerChanged(patientId);
        // The dialog of a deleted invoice goes with it.
        if (isHere.current && !outcome.isGone) return say(outcome.refusal);
        // There is no dialog left to show the refusal, and the person may be busy with something
        // else by now, so the message names the kind of entry and its amount.
        const what = `${isRefund ? t.refundKind : t.paymentKind} ${fmtIqd(entry.amountIqd, isAr)}`;
        return showFailure(`${what} — ${outcome.refusal}`);
      }
      if (outcome.mayBeSecond) showFailure(COPY[lang].mayBeSecond);
      else showToast(isRefund ? t.savedRefund : t.saved);
      // The payment is handed on in either case, but only a dialog that is still there closes
      // itself. The panel's `onClose` clears whatever is open, so a late answer would otherwise
      // shut what was opened since.
      onRecorded(outcome.payment);
      if (isHere.current) onClose();
    });

  /** `price`: what was meant, in thousands. */
  function answer(price: number): void {
    // Built here and passed on directly, since `typed` keeps the old amount until the next render.
    const meant = { ...typed, amount: String(inDinars(price)) };
    setTyped(meant);
    thousands.settle(meant.amount);
    void save(meant, true);
  }

  // An amount that can't be read counts as 0, so a half-typed field announces neither credit nor
  // debt.
  const amountIqd = readAmount(typed.amount) ?? 0;
  // With 100,000 left, typing 120,000 gives a credit of 20,000. On an invoice overpaid by 5000 the
  // rest counts as 0, so typing 10,000 gives 10,000 and not 15,000: only what this payment adds.
  const creditIqd = isRefund ? 0 : amountIqd - Math.max(remainingIqd, 0);
  const isRefundable = isRefund && amountIqd > 0 && amountIqd <= refundableIqd;
  // What is left plus what is paid makes the whole bill, and from it goes what remains paid after
  // the refund. With 20,000 left and 80,000 paid, a refund of 30,000 leaves 100,000 − 50,000 =
  // 50,000 to pay. Using `refundableIqd` keeps a refund that is sent again from being counted
  // twice.
  const debtIqd = isRefundable ? remainingIqd + paidIqd - (refundableIqd - amountIqd) : 0;
  const foot = (
    <div className={styles.foot}>
      {fault && (
        <p role="alert" data-inv-payment-error="">
          {fault}
        </p>
      )}
      {thousands.isAsked && <PriceQuestion price={amountIqd} onAnswer={answer} />}
      <button
        ref={saveButton}
        type="submit"
        className={isRefund ? styles.giveBack : undefined}
        data-btn="solid"
        aria-disabled={busy}
        data-inv-payment-save=""
      >
        {busy ? t.saving : isRefund ? t.saveRefund : t.save}
      </button>
    </div>
  );

  // Closing by its button stays possible while the entry is being sent, which is why `save` asks
  // `isHere` before it touches the dialog.
  return (
    <Layer
      kind="dialog"
      onClose={onClose}
      busy={busy}
      className={isRefund ? styles.refund : undefined}
      data-inv-payment-dialog=""
      data-inv-payment-mode={mode}
    >
      <LayerFrame
        ref={frame}
        title={isRefund ? t.refund : t.record}
        lede={
          <>
            <WhatFor patientId={patientId} invoice={invoice} />
            {isRefund ? (
              <>
                {t.paidToDate}: <Money plain parts={fmtIqdParts(paidIqd, isAr)} />
              </>
            ) : (
              <CreditBadge creditIqd={props.creditIqd} />
            )}
          </>
        }
        close={{ "aria-label": t.close, disabled: false, "data-first-focus": "" }}
        foot={foot}
        onSubmit={(event: FormEvent) => {
          // Without this the browser would submit the form itself and load the page anew.
          event.preventDefault();
          void save(typed, thousands.isConfirmed);
        }}
      >
        <div className={styles.fields} aria-busy={busy}>
          <PaymentFields
            typed={typed}
            onChange={change}
            creditIqd={creditIqd}
            debtIqd={debtIqd}
            owedElsewhereIqd={props.owedElsewhereIqd}
          />
        </div>
      </LayerFrame>
    </Layer>
  );
}

/** At a busy desk somebody may have opened another patient than the one who is paying. */
function WhatFor({
  patientId,
  invoice: { invoiceNo, dateISO },
}: Pick<PaymentDialogProps, "patientId" | "invoice">) {
  const { lang, isAr } = useStaff();
  const zone = useClinicZone();
  const { value: patient } = useClinicRead("getPatient", patientId);
  // Compared with null, as an invoice may have no number yet. The visit's day is then taken in the
  // clinic's zone, because near midnight the day in UTC is another one.
  const [what, which] =
    invoiceNo === null
      ? [COPY[lang].visit, fmtDMY(dateISO, zone)]
      : [paymentTexts(isAr).invoiceRef, `#${fmtInvoiceNo(invoiceNo)}`];
  return (
    <span className={styles.whatFor} data-inv-payment-for="">
      <strong {...AUTO_DIR}>{inLanguage(patient?.fullName, patient?.fullNameAr, isAr)}</strong>
      <span>
        {what} <bdi dir="ltr">{which}</bdi>
      </span>
    </span>
  );
}
