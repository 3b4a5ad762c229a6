// Username and mobile number. A failed sign-in leaves them as they were typed.
import { type FormEvent, useState } from "react";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { ExternalLink } from "../../shell/services/ExternalLink.tsx";
import { ppBtnPrimary, ppBtnText, ppInset, ppType } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import { PhoneField, type PhoneProps, Problem, type ProblemName, SignInField } from "./SignInField.tsx";
import styles from "./sign-in.module.css";
import { whyNotDone } from "./why-not-done.ts";

/**
 * The parent holds both texts, so they outlive this form while the one for a forgotten username is
 * shown.
 */
type SignInFormProps = PhoneProps & {
  username: string;
  onUsername: (username: string) => void;
  onForgotten: () => void;
  /** They come back from the form for a forgotten username. */
  isBack: boolean;
};

/**
 * `isBack` puts the focus into the username when patients return from the other form. On a first
 * visit nothing takes the focus.
 */
export function SignInForm(props: SignInFormProps) {
  const { username, onUsername, phone, onPhone, onForgotten, isBack } = props;
  const { t, signIn, sessionUser, ended } = usePortal();
  const { busy, run } = useOneWrite();
  // It also picks the line under the form: "loginErr" brings the hint for a refused sign-in,
  // anything else leaves the usual line about who issues usernames.
  const [problem, setProblem] = useState<ProblemName | null>(null);
  // Once they are signed in, the page with their visits is on its way.
  const isBusy = busy || sessionUser !== null;

  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew, with username
    // and number in its address.
    event.preventDefault();
    // The button is only `aria-disabled`, which keeps its focus but still lets clicks and Enter
    // submit, so the second try has to be stopped here.
    if (isBusy) return;
    void run(async () => {
      setProblem(null);
      // " sara101 " is sent as "sara101", while the field keeps its spaces.
      const answer = await signIn(username.trim(), phone.trim());
      // Success needs no step here: `signIn` sets the user, `sessionUser` is no longer null, and
      // `isBusy` stays true until the page changes.
      if (!answer.ok) setProblem(whyNotDone(answer.reason, "loginErr"));
    });
  };
  return (
    <>
      {ended}
      <form className={styles.form} onSubmit={submit} data-portal-sign-in="">
        <SignInField
          label={t.username}
          name="username"
          value={username}
          onChange={onUsername}
          autoFocus={isBack}
        />
        <PhoneField phone={phone} onPhone={onPhone} />
        <Problem name={problem} />
        <button type="submit" style={ppBtnPrimary()} data-btn="solid" aria-disabled={isBusy}>
          {isBusy ? t.manageBusy : t.signIn}
        </button>
      </form>
      <button type="button" style={ppBtnText()} data-btn="" data-portal-forgot="" onClick={onForgotten}>
        {t.forgotUser}
      </button>
      <p className={styles.soft} style={ppType.small}>
        {problem === "loginErr" ? t.loginErrHint : t.issuedBy}
      </p>
      <div className={styles.help} style={ppInset()}>
        <h2 style={ppType.small}>{t.noBookingTitle}</h2>
        <p className={styles.soft} style={ppType.small}>
          {t.noBooking}
        </p>
        <ExternalLink href="/site" style={ppBtnText({ paddingInline: 0 })}>
          {t.noBookingCta}
        </ExternalLink>
      </div>
    </>
  );
}
