// Asks why a booking is declined or canceled, and says whether the patient reads the reason. It stays here until that is done.
import { useId } from "react";
import { LONGEST_REASON, type Reservation } from "../../../data/records/bookings.ts";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import frame from "./ChangeForm.module.css";
import styles from "./DeclineForm.module.css";

const COPY = {
  en: { inMessage: "The patient gets this in a message." },
  ar: { inMessage: "يصل هذا إلى المريض في رسالة." },
};

type DeclineFormProps = {
  booking: Reservation;
  /** A booking that the clinic had agreed to is canceled. */
  isCancel?: boolean;
  reason: string;
  onReason: (reason: string) => void;
  busy: boolean;
  onConfirm: () => void;
  onKeep: () => void;
};

export function DeclineForm({
  booking,
  isCancel = false,
  reason,
  onReason,
  busy,
  onConfirm,
  onKeep,
}: DeclineFormProps) {
  const { lang, t } = useStaff();
  const id = useId();
  const { reasonGoesTo, channel, slotStart } = booking;
  // The portal no longer shows a canceled visit whose time has passed.
  const isOnCard = reasonGoesTo === "portal" && Date.parse(slotStart) > Date.now();
  const isInMessage = reasonGoesTo && channel === "website";
  const whoReads = isOnCard ? t.resCancelReasonWhy : isInMessage && COPY[lang].inMessage;
  return (
    <div className={styles.form}>
      <label htmlFor={id}>{t.resCancelReason}</label>
      <AutoGrowTextarea
        id={id}
        data-field=""
        {...{ [isCancel ? "data-res-cancel-reason" : "data-res-decline-reason"]: "" }}
        autoFocus
        dir="auto"
        minRows={2}
        maxLength={LONGEST_REASON}
        placeholder={t.resCancelReasonHint}
        aria-describedby={whoReads ? `${id}-why` : undefined}
        value={reason}
        onChange={({ target }) => onReason(target.value)}
      />
      {whoReads && <p id={`${id}-why`}>{whoReads}</p>}
      <div className={frame.buttons}>
        <button
          type="button"
          data-btn="danger"
          {...{ [isCancel ? "data-res-edit-cancel-confirm" : "data-res-decline-confirm"]: "" }}
          disabled={busy}
          onClick={onConfirm}
        >
          {isCancel ? t.resConfirmCancel : t.resDeclineConfirm}
          {busy && " …"}
        </button>
        <button type="button" data-btn="back" onClick={onKeep}>
          {t.resKeep}
        </button>
      </div>
    </div>
  );
}
