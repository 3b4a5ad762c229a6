// What only the clinic's owner may do with an entry: delete it.

import { useRef, useState } from "react";
import { deleteInvoicePayment } from "../../../data/clinic-data/invoices.ts";
import type { Payment } from "../../../data/records/billing.ts";
import type { Id } from "../../../data/records/session.ts";
import { staffFailure } from "../../../data/requests/request-errors.ts";
import { withoutPayment } from "../../../data/tables/settlement.ts";
import { Icon } from "../../../kit/Icon.tsx";
import { Layer } from "../../../kit/layers/Layer.tsx";
import { isSecondPress } from "../../../kit/second-press.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useGuardedWrite } from "../../workspace/use-guarded-write.ts";
import { notifyLedgerChanged } from "../ledger/notify-ledger-changed.ts";
import { whyNotDeleted } from "../ledger/why-not-deleted.ts";
import styles from "./PaymentMenu.module.css";
import { paymentTexts } from "./payment-texts.ts";

/**
 * PaymentRow mounts this only in the owner's view and never for a pending entry, so neither is
 * checked again here. The row's patient is passed in beside the payment, because both the request
 * and the ledger notice need it.
 */
export function PaymentMenu({ payment, patientId }: { payment: Payment; patientId: Id }) {
  const { id, visitId } = payment;
  const { lang, isAr, showToast } = useStaff();
  const t = paymentTexts(isAr);
  // The popover is anchored to this button, so the button stays mounted in each state of the menu.
  const opener = useRef<HTMLButtonElement>(null);
  // The steps run closed, open, question. The opener goes to "open" from closed and back to closed
  // from either other step, so a menu that was left at the question starts again at the delete
  // button.
  const [shown, show] = useState<"closed" | "open" | "question">("closed");
  // While the write runs, busy reaches the layer and both buttons of the question, so the question
  // can't be cancelled halfway.
  const { busy, save } = useGuardedWrite();
  const close = () => show("closed");

  async function deleteEntry(): Promise<void> {
    // The result tells whether the write went through. A failure doesn't throw out of here: its
    // error becomes a text through whyNotDeleted, with t.delFailed passed along for the wording.
    const isDeleted = await save(
      async () => {
        const answer = await deleteInvoicePayment(patientId, visitId, id);
        // A refusal comes back as an answer with ok false, not as an exception. It has to be
        // thrown, or save would take it for a success. Where there is no HTTP status, the error
        // itself stands in for it.
        if (!answer.ok) throw staffFailure("/payments", answer.httpStatus ?? answer.error, answer);
      },
      (error) => whyNotDeleted(error, lang, t.delFailed),
    );
    // The menu closes whatever the outcome, so a failure is not told inside it, and another try
    // starts from the opener.
    close();
    // Without an answer it may be gone all the same.
    if (!isDeleted) return notifyLedgerChanged(patientId);
    showToast(t.deleted);
    // The second argument takes the entry out of the invoices already known, by its id. The failed
    // branch above passes none, since there the entry may still exist and must not vanish from the
    // list on a guess.
    notifyLedgerChanged(patientId, (known) => withoutPayment(known, id));
  }

  // The hint below the buttons belongs to both steps, so it stays in place when the question
  // replaces the delete button.
  return (
    <>
      <button
        ref={opener}
        type="button"
        className={styles.more}
        aria-label={t.more}
        title={t.more}
        aria-haspopup="dialog"
        aria-expanded={shown !== "closed"}
        onClick={() => show(shown === "closed" ? "open" : "closed")}
        data-inv-payment-more={id}
      >
        <Icon name="more" />
      </button>
      {shown !== "closed" && (
        <Layer
          kind="popover"
          anchor={opener}
          onClose={close}
          busy={busy}
          className={styles.menu}
          aria-label={t.more}
          data-inv-payment-menu={id}
        >
          {shown === "open" ? (
            <button
              type="button"
              className={styles.delete}
              data-first-focus=""
              onClick={() => show("question")}
              data-inv-payment-delete={id}
            >
              {t.del}
            </button>
          ) : (
            <div className={styles.question} data-confirm="danger">
              <button
                type="button"
                data-btn="solid"
                aria-busy={busy}
                aria-disabled={busy}
                // The second click of a double click is no answer to the question.
                onClick={(event) => isSecondPress(event) || void deleteEntry()}
                data-inv-payment-delete-confirm={id}
              >
                {t.delConfirm}
              </button>
              <button
                type="button"
                data-btn="back"
                // biome-ignore lint/a11y/noAutofocus: the button that was pressed is gone
                autoFocus
                disabled={busy}
                onClick={close}
              >
                {t.cancel}
              </button>
            </div>
          )}
          <p>{t.delHint}</p>
        </Layer>
      )}
    </>
  );
}
