// Asks why a booking is declined or canceled. The patient reads the reason, and it stays here until that is done.
import { useId } from "react";
import { LONGEST_REASON } from "../../../data/records/bookings.ts";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { useStaff } from "../../workspace/staff-context.tsx";
import frame from "./ChangeForm.module.css";
import styles from "./DeclineForm.module.css";

type DeclineFormProps = {
  /** A booking that the clinic had agreed to is canceled. */
  isCancel?: boolean;
  reason: string;
  onReason: (reason: string) => void;
  busy: boolean;
  onConfirm: () => void;
  onKeep: () => void;
};

export function DeclineForm({
  isCancel = false,
  reason,
  onReason,
  busy,
  onConfirm,
  onKeep,
}: DeclineFormProps) {
  const { t } = useStaff();
  const id = useId();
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
        aria-describedby={`${id}-why`}
        value={reason}
        onChange={({ target }) => onReason(target.value)}
      />
      <p id={`${id}-why`}>{t.resCancelReasonWhy}</p>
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
