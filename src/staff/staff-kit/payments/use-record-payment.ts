// Sends what one payment dialog records. Unchanged, an entry is the same payment however often it is sent. A changed one is
// another payment, because the clinic never changes one that it has. Before that it looks what is owed by now: colleagues
// take money at other desks, and add charges.
import { useEffect, useEffectEvent, useRef, useState } from "react";
import type { PaymentBody } from "../../../data/api/invoice-payment.ts";
import { createInvoicePayment } from "../../../data/clinic-data/invoices.ts";
import { inTurn } from "../../../data/offline/writes/in-turn.ts";
import { writesUnderWay } from "../../../data/offline/writes/under-way.ts";
import type { Invoice, Payment } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { noteWork } from "../../../data/requests/api-fetch.ts";
import {
  isGone,
  isRetryable,
  isUnsent,
  staffFailure,
  statusOf,
} from "../../../data/requests/request-errors.ts";
import { withinTime } from "../../../data/requests/within-time.ts";
import { fmtIqd } from "../../../data/tables/money.ts";
import { isDoubtfulAmount } from "../../../data/tables/typed-number.ts";
import { afterPress } from "../../../kit/after-press.ts";
import { secondPressOver } from "../../../kit/second-press.ts";
import { type FormReference, newFormReference, whyNotSaved } from "../../workspace/form-reference.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { whileSignedIn } from "../../workspace/while-signed-in.ts";
import { paymentTexts } from "./payment-texts.ts";
import { readPatientInvoices } from "./use-patient-invoices.ts";

const COPY = {
  en: {
    moreOwed: (owed: string) =>
      `Not saved yet: by now ${owed} is owed on this invoice. Correct the amount, or save again if this is what you received.`,
    lessOwed: (owed: string) =>
      `Not saved yet: by now only ${owed} is owed on this invoice. A colleague may have recorded this money already. Correct the amount, or save again if they haven’t.`,
    nothingOwed:
      "Not saved yet: by now nothing is owed on this invoice any more. Save again only if you have taken this money as well.",
  },
  ar: {
    moreOwed: (owed: string) =>
      `لم تُحفظ الدفعة بعد: أصبح المتبقي على هذه الفاتورة ${owed}. عدّل المبلغ، أو احفظ مرة أخرى إن كان هذا ما استلمته.`,
    lessOwed: (owed: string) =>
      `لم تُحفظ الدفعة بعد: لم يبقَ على هذه الفاتورة سوى ${owed}، وربما سجّل أحد زملائك هذا المبلغ. عدّل المبلغ، أو احفظ مرة أخرى إن لم يكن مسجّلاً.`,
    nothingOwed:
      "لم تُحفظ الدفعة بعد: لم يعد على هذه الفاتورة أي مبلغ. احفظ مرة أخرى فقط إن كنت قد استلمت هذا المبلغ أيضاً.",
  },
};

/** Nobody waits longer for the look at what is owed. A network that is slower than this seldom answers at all. */
const LOOK_MS = 8000;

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

/**
 * `owedIqd`: as the screen under the dialog shows it now. The dialog has told what it was when it opened. Somebody may have
 * typed a charge just before, which is still on its way: `onOwed` gets what is owed with it, unless they were faster.
 */
export function useRecordPayment(
  patientId: Id,
  visitId: Id,
  owedIqd: number,
  onOwed: (owedIqd: number) => void,
) {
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

  const tellOwed = useEffectEvent(async () => {
    if (writesUnderWay().length === 0) return;
    const owed = await readOwed();
    if (references.size > 0 || owed === owedAsTold.current) return;
    owedAsTold.current = owed;
    onOwed(owed);
  });
  useEffect(() => afterPress(() => void tellOwed()), []);

  async function readInvoices(): Promise<Invoice[]> {
    await Promise.allSettled(writesUnderWay());
    return readPatientInvoices(patientId);
  }

  async function readOwed(): Promise<number> {
    // When the session ends, the payment is kept on this device at once: the page may be gone before the time is up.
    const look = whileSignedIn(readInvoices());
    const invoices = await withinTime(look, LOOK_MS).catch(() => null);
    return invoices?.find((invoice) => invoice.visitId === visitId)?.remainingIqd ?? owedIqd;
  }

  /** What to say if less is owed than the person knows, or if more is and they mean to pay all, or perhaps thousands. */
  async function whyNotThisMuch({ amountIqd }: PaymentBody): Promise<string | null> {
    const owed = await readOwed();
    const told = owedAsTold.current;
    if (owed === told || (owed > told && amountIqd !== told && !isDoubtfulAmount(amountIqd, owed)))
      return null;
    owedAsTold.current = owed;
    await secondPressOver();
    if (owed <= 0) return COPY[lang].nothingOwed;
    return COPY[lang][owed < told ? "lessOwed" : "moreOwed"](fmtIqd(owed, isAr));
  }

  async function record(entry: PaymentBody): Promise<Outcome> {
    const key = JSON.stringify(entry);
    const known = references.get(key);
    const reference = known ?? newFormReference();
    references.set(key, reference);
    // Whoever saves the same entry again has read what was said. If it was sent, it may be among the payments already.
    if (entry.kind === "payment" && !known) {
      const refusal = await noteWork(whyNotThisMuch(entry));
      if (refusal) return { refusal, isGone: false };
    }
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
      if (isRetryable(statusOf(error)) && !isUnsent(error)) unclear.add(key);
      return { refusal: whyNotSaved(error, lang, refused), isGone: isGone(error) };
    }
  }

  // Somebody may have closed a slow dialog, and record the same money in a new one.
  return (entry: PaymentBody) => inTurn(`payment of ${visitId}`, () => record(entry));
}
