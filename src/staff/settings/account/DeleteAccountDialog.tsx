// Says what happens to a person's account and to their patients' records before the account is deleted.
import { LONGEST_DELETION_REASON } from "../../../data/records/administration.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./DeleteAccountDialog.module.css";
import { WayOutDialog, type WayOutProps } from "./WayOutDialog.tsx";

/** For the owner only. */
const COPY = {
  en: {
    title: "You are this clinic’s owner",
    waits:
      "Nobody can sign in as the owner until the platform’s operator has invited your successor. Until then nobody can add or remove staff, or back up the clinic’s data.",
    goesOn:
      "Your colleagues go on working as before. Nobody can book you any more, and visits already booked with you need another dentist.",
  },
  ar: {
    title: "أنت مالك هذه العيادة",
    waits:
      "لن يستطيع أحد الدخول بصفة المالك حتى يدعو مشغّل المنصّة من يخلفك. وإلى ذلك الحين لا يمكن إضافة أحد إلى الطاقم ولا إزالته، ولا أخذ نسخة احتياطية من بيانات العيادة.",
    goesOn:
      "أما زملاؤك فيواصلون عملهم كالمعتاد. لن يستطيع أحد الحجز لديك بعد الآن، وتحتاج مواعيدك القادمة إلى طبيب آخر.",
  },
};

/**
 * `busy`, `onConfirm` and `onCancel` are handed on as they come. The reason belongs to the caller:
 * this dialog shows it and reports what is typed, but keeps no copy.
 */
type DeleteAccountDialogProps = WayOutProps & { reason: string; onReasonChange: (reason: string) => void };

/**
 * `reason` and `onReasonChange` are taken out first, so that `props` holds just what
 * `WayOutDialog` knows. `props` is spread before the fixed name, tone and texts, which therefore
 * win over anything of the same name in it.
 */
export function DeleteAccountDialog({ reason, onReasonChange, ...props }: DeleteAccountDialogProps) {
  const { session, lang } = useStaff();
  const texts = useSettingsTexts();
  // Holds just the owner's warning; the other words come from the settings texts. Both languages
  // need the same keys, since `lang` picks one of them without a fallback.
  const copy = COPY[lang];
  // The reason may stay empty, because nothing but `busy` disables the confirm button. `maxLength`
  // stops typing and pasting at the longest reason, but wouldn't shorten a longer value handed in
  // by the caller. With `dir="auto"` the field follows the script of what is typed, so an Arabic
  // reason runs from right to left in the English app too.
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
      {session.isSuperAdmin && (
        <div className={styles.owner} data-delete-account-owner="">
          <strong>{copy.title}</strong>
          <p>{copy.waits}</p>
          <p>{copy.goesOn}</p>
        </div>
      )}
      <label className={styles.reason}>
        {texts.deleteAccountReasonLabel}
        <textarea
          data-field=""
          dir="auto"
          rows={2}
          maxLength={LONGEST_DELETION_REASON}
          value={reason}
          onChange={(event) => onReasonChange(event.target.value)}
        />
      </label>
    </WayOutDialog>
  );
}
