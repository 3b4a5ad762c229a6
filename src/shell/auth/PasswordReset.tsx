// The panel in which somebody who forgot the password asks for a mail. It stays mounted while it is closed, so that
// the typed address and the pause between two mails are kept.
import { useSyncExternalStore } from "react";
import { CaptchaWidget } from "./CaptchaWidget.tsx";
import { DoorAlert, DoorButton, DoorField } from "./FrontDoor.tsx";
import type { LoginCopy } from "./login-copy.ts";
import { NoAnswerAlert } from "./NoAnswerAlert.tsx";
import { usePasswordReset } from "./password-reset.ts";
import styles from "./StaffLogin.module.css";

/**
 * `ForgotPassword` takes the same props and hands them on unchanged. It imports only this type,
 * which adds no code, so the panel can still be fetched separately.
 */
export type PasswordResetProps = {
  open: boolean;
  onClose: () => void;
  t: LoginCopy;
  nextPath: string | null;
};

/**
 * Up to 439 pixels the captcha is drawn compact; from 440 on it has the service's own size.
 */
const NARROW = "(max-width: 439px)";
const isNarrow = () => matchMedia(NARROW).matches;
/**
 * Defined outside the component so that it stays the same function; otherwise React would
 * subscribe anew on every render. The listener is removed from the same query object it was added
 * to.
 */
function whenNarrowChanges(listener: () => void): () => void {
  const query = matchMedia(NARROW);
  query.addEventListener("change", listener);
  return () => query.removeEventListener("change", listener);
}

export function PasswordReset({ open, onClose, t, nextPath }: PasswordResetProps) {
  const reset = usePasswordReset(nextPath);
  const { email, setEmail, sending, result, secondsLeft, requestPasswordReset } = reset;
  // Has no value for a server render. It needs none, as `ForgotPassword` fetches this panel in an
  // effect, which runs only in the browser.
  const compact = useSyncExternalStore(whenNarrowChanges, isNarrow);
  // Must come after the hooks, which have to run on every render. Closing unmounts the captcha,
  // whose cleanup reports null, so the token is dropped while the address and the countdown stay.
  if (!open) return null;

  // With 42 seconds left the button is disabled and its text ends in " (42)"; at 0 the ending is
  // gone.
  const mustWait = sending || secondsLeft > 0;
  const pause = secondsLeft > 0 ? ` (${secondsLeft})` : "";
  return (
    <div className={styles.panel} data-lo-forgot-panel="">
      <CaptchaWidget
        ref={reset.captcha}
        onToken={(token) => {
          // Kept in a ref, so a new token draws nothing anew. A change between narrow and wide
          // redraws the captcha, which first sets this to null.
          reset.token.current = token;
        }}
        action="reset-password"
        size={compact ? "compact" : undefined}
        className={styles.captcha}
      />
      {result === "sent" ? (
        <>
          <p role="status" data-lo-forgot-sent="">
            {t.forgotSentNote}
          </p>
          <div className={styles.choices}>
            <DoorButton
              look="quiet"
              onClick={() => {
                // The panel stays mounted, so closing alone would leave the "sent" view for the
                // next opening.
                reset.startOver();
                onClose();
              }}
              data-lo-forgot-close=""
            >
              {t.forgotClose}
            </DoorButton>
            <DoorButton look="quiet" onClick={requestPasswordReset} disabled={mustWait}>
              {t.forgotResend}
              {pause}
            </DoorButton>
          </div>
        </>
      ) : (
        <>
          {result === "unknown" && <DoorAlert data-lo-forgot-unknown="">{t.forgotUnknown}</DoorAlert>}
          <NoAnswerAlert problem={result} t={t} />
          {result === "blocked" && (
            <DoorAlert tone="neutral" data-lo-forgot-blocked="">
              {t.forgotBlocked}
            </DoorAlert>
          )}
          <p className={styles.lede}>{t.forgotLede}</p>
          <DoorField
            label={t.email}
            // The panel stands inside the sign-in form; this keeps the field out of that form.
            form=""
            type="email"
            inputMode="email"
            autoComplete="email"
            placeholder={t.forgotEmailPh}
            value={email}
            onChange={(event) => setEmail(event.target.value)}
            onKeyDown={(event) => {
              // The field belongs to no form, so Enter would do nothing by itself.
              if (event.key === "Enter") void requestPasswordReset();
            }}
            autoFocus
            data-lo-forgot-email=""
          />
          <div className={styles.choices}>
            <DoorButton look="quiet" onClick={onClose} data-lo-forgot-close="">
              {t.forgotClose}
            </DoorButton>
            <DoorButton look="primary" onClick={requestPasswordReset} disabled={mustWait || !email.trim()}>
              {sending ? t.forgotSending : t.forgotSubmit}
              {pause}
            </DoorButton>
          </div>
        </>
      )}
    </div>
  );
}
