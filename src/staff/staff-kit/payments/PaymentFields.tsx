// What is typed of a payment or a refund: how much, how, from whom to whom, and when.
import { useId } from "react";
import { invoicePaymentMethodLabel } from "../../../data/clinic-data/invoices.ts";
import { PAYMENT_METHODS } from "../../../data/records/billing.ts";
import { toDateTimeInputInTz } from "../../../data/tables/clinic-days.ts";
import { INVOICE_PAYMENT_NOTE_MAX, INVOICE_PAYMENT_PARTY_MAX } from "../../../data/tables/invoice-limits.ts";
import { fmtIqd } from "../../../data/tables/money.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicNow } from "../../workspace/use-clinic-clock.ts";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import { StaffDatePicker } from "../date-picker/StaffDatePicker.tsx";
import styles from "./PaymentFields.module.css";
import type { TypedPayment } from "./payment-entry.ts";
import { paymentTexts } from "./payment-texts.ts";

/**
 * The sums come in as finished text, already formatted for the language. Each sentence is a
 * function because the sum stands at a different place in each language.
 */
const COPY = {
  en: {
    credit: (sum: string) => `${sum} will be the patient’s credit`,
    owedElsewhere: (sum: string) => `They owe ${sum} on other invoices: record the rest there.`,
    debt: (sum: string) => `Unless the bill is lowered too, the patient will owe ${sum}`,
    toCome: "This time is still to come. Check the day and the time.",
  },
  ar: {
    credit: (sum: string) => `يبقى ${sum} رصيداً للمريض`,
    owedElsewhere: (sum: string) => `المتبقي على فواتير أخرى ${sum}، فسجّل الزيادة هناك.`,
    debt: (sum: string) => `إن لم تُخفَّض الفاتورة أيضاً، يبقى على المريض ${sum}`,
    toCome: "هذا الوقت لم يحن بعد. راجع التاريخ والوقت.",
  },
};

/**
 * `onChange` gets just the fields that changed, and the caller merges them into the rest.
 * `WhenFields` takes the same props.
 */
type FieldsProps = { typed: TypedPayment; onChange: (changes: Partial<TypedPayment>) => void };

type PaymentFieldsProps = FieldsProps & {
  /** What of the amount is more than is owed on this invoice. */
  creditIqd: number;
  /** What the patient owes on other invoices. */
  owedElsewhereIqd: number;
  /** What a refund leaves to pay on this invoice. */
  debtIqd: number;
};

/**
 * Holds no entry of its own: each field shows `typed` and reports a change at once, so a caller
 * that ignores the change, as the dialog does while sending, keeps the fields as they are. The
 * credit and the debt are counted by the caller too and only shown here.
 */
export function PaymentFields({ typed, onChange, creditIqd, debtIqd, owedElsewhereIqd }: PaymentFieldsProps) {
  const { lang, isAr } = useStaff();
  const t = paymentTexts(isAr);
  const amountId = useId();
  // Shared by the notes on credit and on debt, which works as long as at most one of them is above
  // 0. The dialog sees to that: it passes a credit of 0 for a refund and a debt of 0 for a
  // payment.
  const outcomeId = useId();
  const isRefund = typed.kind === "refund";
  // A mixed payment must say in the note how it was made up. Here that changes the label, the
  // placeholder and what is announced. The check itself happens on saving, which brings the focus
  // back to the note.
  const isMixed = typed.method === "mixed";
  // The two names are kept by side, not by direction: the patient's side pays in a payment and
  // receives in a refund. Labels and placeholders swap with the kind, while the data attributes
  // stay with the side. Focusing the amount selects it, so that typing replaces the proposed sum.
  return (
    <>
      <div className={styles.field}>
        <div
          className={
            isRefund ? styles.refundLabel : owedElsewhereIqd > 0 ? styles.roomyLabel : styles.amountLabel
          }
        >
          <label htmlFor={amountId}>{t.amount}</label>
          {creditIqd > 0 && (
            <strong id={outcomeId} data-inv-payment-credit="">
              {COPY[lang].credit(fmtIqd(creditIqd, isAr))}
              {owedElsewhereIqd > 0 && `. ${COPY[lang].owedElsewhere(fmtIqd(owedElsewhereIqd, isAr))}`}
            </strong>
          )}
          {debtIqd > 0 && (
            <strong id={outcomeId} data-inv-payment-debt="">
              {COPY[lang].debt(fmtIqd(debtIqd, isAr))}
            </strong>
          )}
        </div>
        <input
          id={amountId}
          aria-describedby={creditIqd > 0 || debtIqd > 0 ? outcomeId : undefined}
          className={styles.amount}
          data-field=""
          dir="ltr"
          inputMode="numeric"
          autoComplete="off"
          placeholder={t.amountPh}
          value={typed.amount}
          onChange={(event) => onChange({ amount: event.target.value })}
          onFocus={(event) => event.target.select()}
          data-inv-payment-amount=""
        />
      </div>
      <fieldset className={styles.field} aria-label={t.method}>
        <span>{t.method}</span>
        <div className={styles.methods}>
          {PAYMENT_METHODS.map((method) => (
            <button
              key={method}
              type="button"
              className={styles.method}
              aria-pressed={typed.method === method}
              onClick={() => onChange({ method })}
              data-inv-payment-method={method}
            >
              {invoicePaymentMethodLabel(method, isAr)}
            </button>
          ))}
        </div>
      </fieldset>
      <label className={styles.field}>
        {isMixed ? t.mixedNote : t.note}
        <input
          className={isMixed ? styles.needed : undefined}
          data-field=""
          dir="auto"
          maxLength={INVOICE_PAYMENT_NOTE_MAX}
          placeholder={isMixed ? t.mixedPh : undefined}
          aria-required={isMixed}
          value={typed.note}
          onChange={(event) => onChange({ note: event.target.value })}
          data-inv-payment-note=""
        />
      </label>
      <div className={styles.pair}>
        <label className={styles.field}>
          {isRefund ? t.refundedTo : t.payer}
          <input
            data-field=""
            dir="auto"
            maxLength={INVOICE_PAYMENT_PARTY_MAX}
            placeholder={isRefund ? t.recipientPh : t.payerPh}
            value={typed.patientSide}
            onChange={(event) => onChange({ patientSide: event.target.value })}
            data-inv-payment-payer=""
          />
        </label>
        <label className={styles.field}>
          {isRefund ? t.refundedBy : t.recipient}
          <input
            data-field=""
            dir="auto"
            maxLength={INVOICE_PAYMENT_PARTY_MAX}
            placeholder={isRefund ? t.payerPh : t.recipientPh}
            value={typed.clinicSide}
            onChange={(event) => onChange({ clinicSide: event.target.value })}
            data-inv-payment-recipient=""
          />
        </label>
      </div>
      <WhenFields typed={typed} onChange={onChange} />
    </>
  );
}

/**
 * Day and time are two inputs for one value, `typed.when`, a local time of the clinic such as
 * 2026-03-09T19:30. While it is unset, both follow the clinic's clock, and the first change to
 * either one fixes both.
 */
function WhenFields({ typed, onChange }: FieldsProps) {
  const { lang, isAr } = useStaff();
  const t = paymentTexts(isAr);
  const label = typed.kind === "refund" ? t.whenRefund : t.when;
  // The clinic would record a later payment as made now. Somebody who means last evening may change only the time.
  const now = toDateTimeInputInTz(useClinicNow(), useClinicZone());
  // The first ten characters are the date. It is the last day the picker offers, so a later day
  // can't be picked, but a later time today can be typed.
  const today = now.slice(0, 10);
  // Goes on as long as nobody changes it: after midnight the payment will be one of the new day.
  const when = typed.when ?? now;
  // The half that isn't changed is taken from what is shown. If only the time is set to 19:30 on
  // the 9th, the 9th is stored with it and no longer moves on at midnight. An empty string from a
  // cleared input is not reported, so the last full value stays.
  const [day = "", time = "00:00"] = when.split("T");
  /** Clearing one of the fields is no change. */
  const set = (next: { day?: string; time?: string }) =>
    Object.values(next).every(Boolean) && onChange({ when: `${next.day ?? day}T${next.time ?? time}` });
  // Both values have the same fixed form, from the year down to the minute, so comparing them as
  // text compares the times: 2026-03-09T19:30 is after 2026-03-09T10:00. The warning takes the
  // place of the usual hint in a status region, and by itself it doesn't hold back the saving.
  return (
    <fieldset className={styles.field} aria-label={label} data-inv-payment-when="">
      <span>{label}</span>
      <div className={styles.when}>
        <StaffDatePicker
          aria-label={label}
          value={day}
          max={today}
          onChange={(next) => set({ day: next })}
          style={{ width: "100%" }}
          dataAttrs={{ "data-inv-payment-when-date": "" }}
        />
        <input
          type="time"
          data-field=""
          dir="ltr"
          aria-label={label}
          value={time}
          onChange={(event) => set({ time: event.target.value })}
          data-inv-payment-when-time=""
        />
      </div>
      <p role="status">{when > now ? <strong>{COPY[lang].toCome}</strong> : t.whenHint}</p>
    </fieldset>
  );
}
