// The ways out of the account, and the legal pages. An owner who looks as somebody else (staff-lens.ts) still does so when
// they sign in again in this tab.
import { type KeyboardEvent, useState } from "react";
import { isVisit } from "../../../data/requests/clinic-of-page.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { deleteStaffAccount } from "../../../shell/auth/delete-account.ts";
import { staffLogout, staffLogoutEverywhere } from "../../../shell/auth/staff-logout.ts";
import { useShellRouter } from "../../../shell/routes/router.ts";
import { ExternalLink } from "../../../shell/services/ExternalLink.tsx";
import { LEGAL_PATHS } from "../../../shell/services/legal-paths.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import type { SectionProps } from "../deck/sections.tsx";
import { CardRow } from "../parts/CardRow.tsx";
import { SettingsBlock } from "../parts/SettingsBlock.tsx";
import { useSettingsTexts } from "../use-settings-texts.ts";
import styles from "./AccountSection.module.css";
import { DeleteAccountDialog } from "./DeleteAccountDialog.tsx";
import { WayOutDialog } from "./WayOutDialog.tsx";

/**
 * Logging out here starts at once, while logging out everywhere and deleting the account first
 * open a dialog, whose confirm button then starts the work. On a visit (`isVisit`), the block for
 * deleting the account isn't shown, so that dialog can't be opened from here.
 */
export function AccountSection({ onOpen }: SectionProps) {
  const { t, session, showFailure } = useStaff();
  const texts = useSettingsTexts();
  const router = useShellRouter();
  // The three ways out share this one `run`, so `busy` is also what both dialogs get. It holds
  // them open and their buttons disabled while the work goes on.
  const { busy, run } = useOneWrite();
  // One value for both dialogs, so they can't be open together. `null` means that neither is.
  const [dialog, setDialog] = useState<"everywhere" | "delete" | null>(null);
  // Kept here and not in the dialog, which is unmounted when it closes. Somebody who cancels and
  // opens it again finds the words they had typed.
  const [reason, setReason] = useState("");

  // Runs inside `run`, so `busy` lasts until the answer is there. After "failed" the dialog stays
  // open with its reason, and the person can confirm again. For an outcome other than these two,
  // nothing is changed or said here.
  async function deleteAccount() {
    const outcome = await deleteStaffAccount(router, reason);
    if (outcome === "deleted") setDialog(null);
    if (outcome === "failed") showFailure(texts.deleteAccountFail);
  }

  /** Escape closes the dialog and leads back to the deck, both at once: under a dialog, no card could take the focus. */
  const leaveDialog = ({ key, nativeEvent }: KeyboardEvent) => {
    // Without a dialog, Escape is left to whoever else listens. While `busy`, the dialog has to
    // stay until the outcome is known. `isComposing` is true while an input method is still
    // putting a word together in the reason's field; Escape then ends that word and must not close
    // the dialog.
    if (!dialog || busy || key !== "Escape" || nativeEvent.isComposing) return;
    setDialog(null);
    onOpen(null);
  };

  // Listens in the capture phase, so `leaveDialog` runs before the handlers of the elements
  // inside, and a child that stops the event on its way up can't keep it from here.
  return (
    <div className={styles.section} onKeyDownCapture={leaveDialog}>
      <CardRow
        icon="leave"
        title={t.logout}
        hint={texts.logoutHint}
        className={styles.leave}
        onPress={() => void run(() => staffLogout(router))}
        data-settings-logout=""
      />
      <CardRow
        icon="leave"
        title={texts.logoutEverywhereTitle}
        hint={texts.logoutEverywhereHint}
        className={styles.leave}
        onPress={() => setDialog("everywhere")}
        data-settings-logout-all=""
      />

      {!isVisit(session) && (
        <SettingsBlock
          isCard
          title={<span className={styles.danger}>{texts.deleteAccountTitle}</span>}
          hint={texts.deleteAccountLede}
          data-settings-danger=""
        >
          <button
            type="button"
            data-btn="danger"
            onClick={() => setDialog("delete")}
            data-delete-account-open=""
          >
            {texts.deleteAccountCta}
          </button>
        </SettingsBlock>
      )}

      <p className={styles.legal} data-settings-legal="">
        <ExternalLink href={LEGAL_PATHS.privacy}>{texts.settingsPrivacy}</ExternalLink>
        <ExternalLink href={LEGAL_PATHS.terms}>{texts.settingsTerms}</ExternalLink>
        <ExternalLink href={LEGAL_PATHS.agreement}>{texts.settingsAgreement}</ExternalLink>
      </p>

      {dialog === "everywhere" && (
        <WayOutDialog
          name="signout-all"
          tone="warn"
          title={texts.logoutEverywhereConfirmTitle}
          confirm={busy ? texts.logoutEverywhereBusy : texts.logoutEverywhereConfirmYes}
          busy={busy}
          onConfirm={() => void run(() => staffLogoutEverywhere(router))}
          onCancel={() => setDialog(null)}
        >
          <p>{texts.logoutEverywhereConfirmBody}</p>
        </WayOutDialog>
      )}
      {dialog === "delete" && (
        <DeleteAccountDialog
          busy={busy}
          reason={reason}
          onReasonChange={setReason}
          onConfirm={() => void run(deleteAccount)}
          onCancel={() => setDialog(null)}
        />
      )}
    </div>
  );
}
