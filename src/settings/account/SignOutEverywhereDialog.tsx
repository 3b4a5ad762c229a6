// Ends the sessions of the person on all their devices.
import { useSettingsTexts } from "../use-settings-texts.ts";
import { WayOutDialog, type WayOutProps } from "./WayOutDialog.tsx";

/**
 * Adds only words, tone and marks to the shared dialog. The busy flag and both handlers pass
 * straight through, so the parent does the signing out and decides when the dialog goes away.
 */
export function SignOutEverywhereDialog(props: WayOutProps) {
  const texts = useSettingsTexts();
  return (
    <WayOutDialog
      {...props}
      titleId="staff-signout-all-title"
      title={texts.logoutEverywhereConfirmTitle}
      tone="warn"
      confirm={props.busy ? texts.logoutEverywhereBusy : texts.logoutEverywhereConfirmYes}
      marks={{
        dialog: { "data-signout-all-dialog": "" },
        confirm: { "data-signout-all-confirm": "" },
        cancel: { "data-signout-all-cancel": "" },
      }}
    >
      <p>{texts.logoutEverywhereConfirmBody}</p>
    </WayOutDialog>
  );
}
