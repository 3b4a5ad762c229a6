// The first view of the sign-in card: e-mail and password.
import { useCallback, useEffect, useRef, useState } from "react";
import { Link } from "wouter";
import { PasswordVisibilityToggle } from "../../kit/PasswordVisibilityToggle.tsx";
import { useInBrowser } from "../../kit/store.ts";
import { ForgotPassword } from "./ForgotPassword.tsx";
import { DoorAlert, DoorButton, DoorField } from "./FrontDoor.tsx";
import { GoogleSignIn } from "./GoogleSignIn.tsx";
import type { LoginCopy } from "./login-copy.ts";
import { NoAnswerAlert } from "./NoAnswerAlert.tsx";
import { usePasswordSignIn } from "./password-sign-in.ts";
import { forgetResetHint, isResetHinted } from "./reset-hint.ts";
import styles from "./StaffLogin.module.css";

/**
 * `reason` and `nextPath` come from the page's address. `StaffLoginForm` passes the path through
 * `safeNextPath` first; the reason arrives as it was written, and only "no-access" and
 * "interrupted" have an effect here.
 */
type PasswordFormProps = {
  t: LoginCopy;
  reason: string | null;
  /** Where patients find their clinic; empty when there is no such page. */
  patientsHref: string;
  nextPath: string | null;
};

export function PasswordForm({ t, reason, patientsHref, nextPath }: PasswordFormProps) {
  const signIn = usePasswordSignIn({ noAccess: reason === "no-access", nextPath });
  const [passwordVisible, setPasswordVisible] = useState(false);
  // The hint is read once, on the first render. The effect below that forgets it runs after that,
  // so the order holds.
  const [resetOpen, setResetOpen] = useState(isResetHinted);
  useEffect(forgetResetHint, []);
  const resetLink = useRef<HTMLButtonElement>(null);
  // Keeps one identity, because the Escape listener in `ForgotPassword` is attached anew whenever
  // `onClose` changes. The focus goes back to the link, since the element that had it may vanish
  // with the panel.
  const closeReset = useCallback(() => {
    setResetOpen(false);
    resetLink.current?.focus();
  }, []);
  // False in the server's HTML and true in the browser. Until then the submit button is disabled:
  // without its handler the browser would send the form itself, as a GET request with the password
  // in the address.
  const hydrated = useInBrowser(() => true, false);
  const { busy, problem } = signIn;
  // A failed attempt replaces the notice from the address. With reason "no-access" and problem
  // "refused" only `t.fail` shows; with "session-lost" both alerts show, as that doesn't count as
  // failed here.
  const failed = problem !== null && problem !== "session-lost";

  // The reset panel lies within this form, so its buttons must not be submit buttons. While it is
  // open, the sign-in button turns quiet, because the panel has a primary button of its own.
  return (
    <form onSubmit={signIn.submitPasswordSignIn} data-hydrated={hydrated ? "1" : "0"}>
      <DoorField label={t.email} type="email" name="email" autoComplete="username" required />
      <DoorField
        label={t.password}
        id="lo-password-input"
        type={passwordVisible ? "text" : "password"}
        name="password"
        autoComplete="current-password"
        required
        besideLabel={
          <button
            type="button"
            ref={resetLink}
            className={styles.resetLink}
            aria-expanded={resetOpen}
            onClick={() => setResetOpen(!resetOpen)}
            data-lo-forgot=""
          >
            {t.forgotLink}
          </button>
        }
      >
        <PasswordVisibilityToggle
          visible={passwordVisible}
          onToggle={() => setPasswordVisible(!passwordVisible)}
          labelShow={t.showPassword}
          labelHide={t.hidePassword}
        />
      </DoorField>
      <ForgotPassword open={resetOpen} onClose={closeReset} t={t} nextPath={nextPath} />

      {reason === "no-access" && !failed && <DoorAlert>{t.noAccess}</DoorAlert>}
      {reason === "interrupted" && !failed && <DoorAlert tone="neutral">{t.interrupted}</DoorAlert>}
      {problem === "session-lost" && <DoorAlert data-login-session-lost="">{t.sessionLost}</DoorAlert>}
      {problem === "refused" && <DoorAlert>{t.fail}</DoorAlert>}
      {problem === "no-account" && <DoorAlert data-lo-fail-no-account="1">{t.failNoAccount}</DoorAlert>}
      <NoAnswerAlert problem={problem} t={t} />

      <DoorButton look={resetOpen ? "quiet" : "primary"} type="submit" disabled={!hydrated || busy}>
        {busy ? t.submitting : t.submit}
      </DoorButton>
      <GoogleSignIn t={t} nextPath={nextPath} />
      {patientsHref ? (
        <Link href={patientsHref} className={styles.pointer} data-login-patient="">
          {t.patientPointer}
        </Link>
      ) : (
        <p className={styles.pointer} data-login-patient-note="">
          {t.patientPointerOwnClinic}
        </p>
      )}
    </form>
  );
}
