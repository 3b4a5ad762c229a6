// Opens the password reset panel. Few people need it, so its code is fetched when it is first opened. Meanwhile a
// placeholder shows, and a message with a button to try again when the code can't be fetched.
import { type ComponentType, useCallback, useEffect, useState } from "react";
import { reloadForUpdate } from "../boot/reload-for-update.ts";
import { DoorAlert, DoorButton } from "./FrontDoor.tsx";
import type { PasswordResetProps } from "./PasswordReset.tsx";
import styles from "./StaffLogin.module.css";

/**
 * Three states decide what shows: nothing while closed, the placeholder or the message while the
 * code is missing, and the loaded panel from then on.
 */
export function ForgotPassword(props: PasswordResetProps) {
  const { open, onClose, t } = props;
  const [Panel, setPanel] = useState<ComponentType<PasswordResetProps> | null>(null);
  const [isMissing, setMissing] = useState(false);

  const fetchPanel = useCallback(async (isAgain: boolean) => {
    setMissing(false);
    try {
      const { PasswordReset } = await import("./PasswordReset.tsx");
      // React calls a function given to a state setter as an updater. The outer arrow makes the
      // component itself the stored value.
      setPanel(() => PasswordReset);
    } catch {
      // Only a failure after the button waits for this call; the first one goes straight to the
      // message.
      if (isAgain) await reloadForUpdate();
      setMissing(true);
    }
  }, []);

  // Closing and opening again after a failure makes another attempt, without the button.
  useEffect(() => {
    if (open) void fetchPanel(false);
  }, [open, fetchPanel]);

  // Listening here lets Escape close the placeholder and the loaded panel alike, and only while
  // open.
  useEffect(() => {
    if (!open) return;
    const closeOnEscape = ({ key }: KeyboardEvent) => {
      if (key === "Escape") onClose();
    };
    document.addEventListener("keydown", closeOnEscape);
    return () => document.removeEventListener("keydown", closeOnEscape);
  }, [open, onClose]);

  // This comes before the check of `open`, so a loaded panel stays mounted while closed and keeps
  // its state.
  if (Panel) return <Panel {...props} />;
  if (!open) return null;
  return (
    <div className={styles.panel} data-lo-forgot-panel="" aria-busy={!isMissing}>
      {isMissing ? (
        <>
          <DoorAlert tone="neutral">{t.failUnreached}</DoorAlert>
          <div className={styles.choices}>
            <DoorButton look="quiet" onClick={onClose} data-lo-forgot-close="">
              {t.forgotClose}
            </DoorButton>
            <DoorButton look="quiet" onClick={() => fetchPanel(true)}>
              {t.forgotAgain}
            </DoorButton>
          </div>
        </>
      ) : (
        <>
          <p className={styles.lede}>{t.forgotLede}</p>
          <div className={`skeleton ${styles.coming}`} />
        </>
      )}
    </div>
  );
}
