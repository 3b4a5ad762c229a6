// A patient asks the clinic to delete their portal account, and reads first what happens then.
import { LONGEST_DELETION_REASON } from "../../data/records/administration.ts";
import { PortalDialog } from "../dialogs/PortalDialog.tsx";
import { TwoButtons } from "../dialogs/TwoButtons.tsx";
import type { PortalTexts } from "../dictionary/en.ts";
import { ppInput, ppLabel, ppType } from "../look/style-tokens.ts";
import { useUnsentText } from "../use-unsent-text.ts";
import styles from "./PortalDeleteAccountDialog.module.css";

/**
 * The parent owns both the text and the sending; the dialog merely reports what the patient does.
 */
type PortalDeleteAccountDialogProps = {
  t: PortalTexts;
  /** The request is on its way. */
  busy: boolean;
  /**
   * Controlled: the field shows this value, so typing has no lasting effect unless the parent
   * stores what `onReasonChange` gives it. It may be empty, as a reason is optional.
   */
  reason: string;
  onReasonChange: (reason: string) => void;
  /**
   * Called by the cancel button as well as by closing the dialog, for example with Escape.
   */
  onCancel: () => void;
  onConfirm: () => void;
};

/**
 * Hands `busy` to the frame and to the buttons alike. Both need it: with the buttons alone held
 * back, Escape could still close the dialog while the request is being sent.
 */
export function PortalDeleteAccountDialog(props: PortalDeleteAccountDialogProps) {
  const { t, busy, reason, onReasonChange, onCancel, onConfirm } = props;
  // Spaces alone don't count as text that could be lost: “  ” gives false, “Mov” gives true.
  useUnsentText(reason.trim() !== "");
  // The field gets `dir="auto"` once something is written. An empty field with it would count as
  // left-to-right, even on an Arabic page; without it the page's direction holds.
  return (
    <PortalDialog
      titleId="delete-account-title"
      title={t.ppDeleteAccountConfirmTitle}
      isGrave
      closeLabel={t.deleteAccountCancel}
      onClose={onCancel}
      busy={busy}
      className={styles.panel}
      data-delete-account-dialog=""
      foot={
        <TwoButtons
          isGrave
          yes={busy ? t.ppDeleteAccountBusy : t.ppDeleteAccountConfirmYes}
          no={t.deleteAccountCancel}
          busy={busy}
          onYes={onConfirm}
          onNo={onCancel}
          yesMarks={{ "data-delete-account-confirm": "" }}
          noMarks={{ "data-delete-account-cancel": "" }}
        />
      }
    >
      <p style={ppType.body} data-r9-copy="deleteAccountConfirmBody">
        {t.ppDeleteAccountConfirmBody}
      </p>
      <ul className={styles.points} style={ppType.body}>
        <li data-r9-copy="deleteAccountPoint1">{t.ppDeleteAccountPoint1}</li>
        <li data-r9-copy="deleteAccountPoint2">{t.ppDeleteAccountPoint2}</li>
        <li data-r9-copy="deleteAccountPoint3">{t.ppDeleteAccountPoint3}</li>
      </ul>
      <div>
        <label htmlFor="delete-account-reason" style={ppLabel}>
          {t.deleteAccountReasonLabel}
        </label>
        <textarea
          id="delete-account-reason"
          dir={reason ? "auto" : undefined}
          rows={2}
          maxLength={LONGEST_DELETION_REASON}
          style={ppInput({ display: "block", resize: "vertical" })}
          value={reason}
          onChange={(event) => onReasonChange(event.target.value)}
        />
      </div>
    </PortalDialog>
  );
}
