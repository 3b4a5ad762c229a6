// Sends what one payment dialog records. Unchanged, an entry is the same payment however often it is sent. A changed one is
// another payment, because the clinic never changes one that it has.
import { useEffect, useState } from "react";
import type { PaymentBody } from "../../data/api/invoice-payment.ts";
import { createInvoicePayment } from "../../data/clinic-data/invoices.ts";
import type { Payment } from "../../data/records/billing.ts";
import type { Id } from "../../data/records/session.ts";
import { isGone, isRetryable, staffFailure, statusOf } from "../../data/requests/request-errors.ts";
import { type FormReference, newFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { paymentTexts } from "./payment-texts.ts";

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

export function useRecordPayment(patientId: Id, visitId: Id) {
  const { lang, isAr } = useStaff();
  /** By entry. */
  const [references] = useState(() => new Map<string, FormReference>());
  const [unclear] = useState(() => new Set<string>());

  useEffect(
    () => () => {
      for (const reference of references.values()) reference.isLeft = true;
    },
    [references],
  );

  return async function record(entry: PaymentBody): Promise<Outcome> {
    const key = JSON.stringify(entry);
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
