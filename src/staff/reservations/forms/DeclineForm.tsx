// Asks why a booking is declined or canceled, and says whether the patient reads the reason. It stays here until that is done.
import { useId, useState } from "react";
import { LONGEST_REASON, type Reservation } from "../../../data/records/bookings.ts";
import { clinicNow } from "../../../data/requests/clinic-clock.ts";
import { whereCancelIsRead } from "../../../data/tables/cancel-news.ts";
import { AutoGrowTextarea } from "../../../kit/AutoGrowTextarea.tsx";
import { useVisibleInterval } from "../../../kit/use-visible-interval.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useClinicZone } from "../../workspace/use-clinic-zone.ts";
import frame from "./ChangeForm.module.css";
import styles from "./DeclineForm.module.css";

const COPY = {
  en: { inMessage: "The patient gets this in a message." },
  ar: { inMessage: "يصل هذا إلى المريض في رسالة." },
};

const SECOND_MS = 1000;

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
  const whereRead = useWhereRead(booking);
  const whoReads = whereRead && { card: t.resCancelReasonWhy, message: COPY[lang].inMessage }[whereRead];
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

/** The form may stand open until the visit's time has come, or its day is over. */
function useWhereRead(booking: Reservation) {
  const zone = useClinicZone();
  const read = () => whereCancelIsRead(booking, zone, clinicNow());
  const [, noteChange] = useState(read);
  useVisibleInterval(() => noteChange(read()), SECOND_MS);
  return read();
}
