// Says what happens to a person's account and to their patients' records before the account is deleted.
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./DeleteAccountDialog.module.css";
import { WayOutDialog, type WayOutProps } from "./WayOutDialog.tsx";

/**
 * The reason is held by the parent, so what was typed doesn't depend on this dialog staying
 * mounted.
 */
type DeleteAccountDialogProps = WayOutProps & { reason: string; onReasonChange: (reason: string) => void };

/**
 * The reason and its handler are taken out here, and the rest goes on to the shared dialog. The
 * field passes on each keystroke and stops at 500 characters. A blank reason doesn't hold back the
 * confirm button.
 */
export function DeleteAccountDialog({ reason, onReasonChange, ...props }: DeleteAccountDialogProps) {
  // The confirm label comes from these texts too and changes while busy, which tells people that
  // the deletion is under way.
  const texts = useSettingsTexts();
  return (
    <WayOutDialog
      {...props}
      name="delete-account"
      tone="danger"
      title={texts.deleteAccountConfirmTitle}
      confirm={props.busy ? texts.deleteAccountBusy : texts.deleteAccountConfirmYes}
    >
      <p>{texts.deleteAccountConfirmBody}</p>
      <ul className={styles.points}>
        <li>{texts.deleteAccountPoint1}</li>
        <li>{texts.deleteAccountPoint2}</li>
        <li>{texts.deleteAccountPoint3}</li>
      </ul>
      <label className={styles.reason}>
        {texts.deleteAccountReasonLabel}
        <textarea
          data-field=""
          dir="auto"
          rows={2}
          maxLength={500}
          value={reason}
          onChange={(event) => onReasonChange(event.target.value)}
        />
      </label>
    </WayOutDialog>
  );
}
