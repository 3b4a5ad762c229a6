// Says what happens to a person's account and to their patients' records before the account is deleted.
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./DeleteAccountDialog.module.css";
import { WayOutDialog, type WayOutProps } from "./WayOutDialog.tsx";

type DeleteAccountDialogProps = WayOutProps & { reason: string; onReasonChange: (reason: string) => void };

export function DeleteAccountDialog({ reason, onReasonChange, ...props }: DeleteAccountDialogProps) {
  const texts = useSettingsTexts();
  return (
    <WayOutDialog
      {...props}
      titleId="staff-delete-account-title"
      title={texts.deleteAccountConfirmTitle}
      tone="danger"
      confirm={props.busy ? texts.deleteAccountBusy : texts.deleteAccountConfirmYes}
      marks={{
        dialog: { "data-delete-account-dialog": "" },
        confirm: { "data-delete-account-confirm": "" },
        cancel: { "data-delete-account-cancel": "" },
      }}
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
