// The second view of the sign-in card: the code of the authenticator app.
import { DoorAlert, DoorButton, DoorField } from "./FrontDoor.tsx";
import type { LoginCopy } from "./login-copy.ts";
import { NoAnswerAlert } from "./NoAnswerAlert.tsx";
import { CODE_INPUT, isWholeCode } from "./one-time-code.ts";
import styles from "./StaffLogin.module.css";
import { useTotpSignIn } from "./totp-sign-in.ts";

/**
 * `StaffLoginForm` shows this only when the reason is "mfa-required" and a person is already
 * signed in with the password.
 */
export function SecondFactorForm({ t, nextPath }: { t: LoginCopy; nextPath: string | null }) {
  // The hook owns the code, the request and the field's ref. The field shows what `changeCode`
  // stored, not directly what was typed.
  const signIn = useTotpSignIn(nextPath);
  // "refused" means the code was looked at and has its own text; the other problems go to
  // `NoAnswerAlert`. The button waits for a whole code, and while busy neither button works.
  const { code, busy, problem } = signIn;
  return (
    <form onSubmit={signIn.submitTotpCode} data-login-mfa="">
      <p className={styles.lede}>{t.mfaLede}</p>
      <DoorField
        label={t.mfaCode}
        className={styles.code}
        ref={signIn.codeField}
        value={code}
        onChange={(event) => signIn.changeCode(event.target.value)}
        {...CODE_INPUT}
        required
        autoFocus
        data-login-mfa-code=""
      />
      {problem === "refused" && <DoorAlert>{t.mfaFail}</DoorAlert>}
      <NoAnswerAlert problem={problem} t={t} />
      <DoorButton look="primary" type="submit" disabled={busy || !isWholeCode(code)}>
        {busy ? t.mfaBusy : t.mfaSubmit}
      </DoorButton>
      <DoorButton look="quiet" onClick={signIn.changeUser} disabled={busy} data-login-mfa-cancel="">
        {t.mfaCancel}
      </DoorButton>
    </form>
  );
}
