// The button below the password form that signs in with a Google account.
import { DoorAlert } from "./FrontDoor.tsx";
import { useGoogleSignIn } from "./google-sign-in.ts";
import type { LoginCopy } from "./login-copy.ts";
import { NoAnswerAlert } from "./NoAnswerAlert.tsx";
import styles from "./StaffLogin.module.css";

/**
 * Stands inside the form of `PasswordForm`, so both buttons have type "button"; a click must not
 * submit the password. Where Google can't be used, a disabled button with its own text takes the
 * place of the working one.
 */
export function GoogleSignIn({ t, nextPath }: { t: LoginCopy; nextPath: string | null }) {
  // "refused" gets its own alert here. The state also goes to `NoAnswerAlert`, which draws nothing
  // for a value outside its table, such as "busy" or "refused".
  const { isAvailable, state, startGoogleSignIn } = useGoogleSignIn(nextPath);
  // While busy the button is disabled, loses the mark and changes its text.
  const busy = state === "busy";
  return (
    <>
      <p className={styles.divider}>{t.googleDivider}</p>
      {state === "refused" && <DoorAlert data-google-error="">{t.googleFail}</DoorAlert>}
      <NoAnswerAlert problem={state} t={t} />
      {isAvailable ? (
        <button
          type="button"
          className={styles.google}
          onClick={startGoogleSignIn}
          disabled={busy}
          data-google-signin=""
        >
          {!busy && <GoogleMark />}
          {busy ? t.googleBusy : t.googleBtn}
        </button>
      ) : (
        <button
          type="button"
          className={styles.googleMissing}
          disabled
          data-google-signin=""
          data-google-unavailable="1"
        >
          {t.googleUnavailable}
        </button>
      )}
    </>
  );
}

/**
 * Hidden from screen readers, because the button's text already says what it does. The fills are
 * fixed, so the mark looks the same in every theme.
 */
function GoogleMark() {
  return (
    <svg viewBox="0 0 18 18" width="18" height="18" aria-hidden="true">
      <path
        fill="#4285f4"
        d="M17.64 9.2c0-.64-.06-1.25-.16-1.84H9v3.48h4.84a4.14 4.14 0 0 1-1.8 2.72v2.26h2.92c1.7-1.57 2.68-3.88 2.68-6.62Z"
      />
      <path
        fill="#34a853"
        d="M9 18c2.43 0 4.47-.8 5.96-2.18l-2.92-2.26c-.8.54-1.83.86-3.04.86-2.34 0-4.33-1.58-5.04-3.7H.96v2.32A9 9 0 0 0 9 18Z"
      />
      <path fill="#fbbc05" d="M3.96 10.72a5.4 5.4 0 0 1 0-3.44V4.96h-3a9 9 0 0 0 0 8.08l3-2.32Z" />
      <path
        fill="#ea4335"
        d="M9 3.58c1.32 0 2.5.45 3.44 1.35l2.58-2.59A9 9 0 0 0 .96 4.96l3 2.32C4.67 5.16 6.66 3.58 9 3.58Z"
      />
    </svg>
  );
}
