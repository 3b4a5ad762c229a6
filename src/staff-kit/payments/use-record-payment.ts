// Sends what one payment dialog records. Unchanged, an entry is the same payment however often it is sent. A changed one is
// another payment, because the clinic never changes one that it has. Before that it looks whether the money is still owed:
// a colleague may have taken it at another desk.
import { useEffect, useRef, useState } from "react";
import type { PaymentBody } from "../../data/api/invoice-payment.ts";
import { createInvoicePayment } from "../../data/clinic-data/invoices.ts";
import type { Payment } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { noteWork } from "../../data/requests/api-fetch.ts";
import { isGone, isRetryable, staffFailure, statusOf } from "../../data/requests/request-errors.ts";
import { withinTime } from "../../data/requests/within-time.ts";
import { fmtIqd } from "../../data/tables/money.ts";
import { type FormReference, newFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { paymentTexts } from "./payment-texts.ts";
import { readPatientInvoices } from "./use-patient-invoices.ts";

const COPY = {
  en: {
    lessOwed: (owed: string) =>
      `Not saved yet: by now only ${owed} is owed on this invoice. Correct the amount, or save again if you did receive this much.`,
    nothingOwed:
      "Not saved yet: by now nothing is owed on this invoice any more. Save again only if you have taken this money as well.",
  },
  ar: {
    lessOwed: (owed: string) =>
      `لم تُحفظ الدفعة بعد: المتبقي على هذه الفاتورة الآن ${owed} فقط. عدّل المبلغ، أو احفظ مرة أخرى إن كنت قد استلمته كاملًا.`,
    nothingOwed:
      "لم تُحفظ الدفعة بعد: لم يعد على هذه الفاتورة أي مبلغ. احفظ مرة أخرى فقط إن كنت قد استلمت هذا المبلغ أيضًا.",
  },
};

/** Nobody waits longer for the look at what is owed. */
const LOOK_MS = 3000;
const DOUBLE_CLICK_MS = 500;

type Outcome =
  | {
      payment: Payment;
      /** An earlier, different entry had no clear answer: the clinic may have both. */
      mayBeSecond: boolean;
    }
  | {
      refusal: string;
      /** A colleague has deleted the invoice. */
      isGone: boolean;
    };

/** `owedIqd`: what the dialog has shown as owed. */
export function useRecordPayment(patientId: Id, visitId: Id, owedIqd: number) {
  const { lang, isAr } = useStaff();
  /** By entry. */
  const [references] = useState(() => new Map<string, FormReference>());
  const [unclear] = useState(() => new Set<string>());
  const owedAsTold = useRef(owedIqd);

  useEffect(
    () => () => {
      for (const reference of references.values()) reference.isLeft = true;
    },
    [references],
  );

  /** What to say if less is owed than the person knows, and less than they are about to record. */
  async function whyTooMuch({ amountIqd }: PaymentBody): Promise<string | null> {
    const invoices = await withinTime(readPatientInvoices(patientId), LOOK_MS).catch(() => []);
    const owed = invoices.find((invoice) => invoice.visitId === visitId)?.remainingIqd;
    if (owed === undefined || owed >= owedAsTold.current || owed >= amountIqd) return null;
    owedAsTold.current = owed;
    // Until then the dialog is busy, so that the second click of a double click doesn't record the money all the same.
    await new Promise((resolve) => setTimeout(resolve, DOUBLE_CLICK_MS));
    return owed > 0 ? COPY[lang].lessOwed(fmtIqd(owed, isAr)) : COPY[lang].nothingOwed;
  }

  return async function record(entry: PaymentBody): Promise<Outcome> {
    const key = JSON.stringify(entry);
    // One that was sent before may be among the payments already.
    if (entry.kind === "payment" && !references.has(key)) {
      const refusal = await noteWork(whyTooMuch(entry));
      if (refusal) return { refusal, isGone: false };
    }
    const reference = references.get(key) ?? newFormReference();
    references.set(key, reference);
    unclear.delete(key);
    let refused = paymentTexts(isAr).failed;
    try {
      const payment = await reference.save(entry, async (sent) => {
        const answer = await createInvoicePayment(patientId, visitId, sent);
        if (answer.ok) return answer.payment;
        // A sentence, not a code.
        if (/\s/.test(answer.error)) refused = answer.error;
        throw staffFailure("/payments", answer.httpStatus ?? answer.error, answer);
      });
      if (!payment) throw staffFailure("/payments", "no payment");
      return { payment, mayBeSecond: unclear.size > 0 };
    } catch (error) {
      if (isRetryable(statusOf(error))) unclear.add(key);
      return { refusal: whyNotSaved(error, lang, refused), isGone: isGone(error) };
    }
  };
}
