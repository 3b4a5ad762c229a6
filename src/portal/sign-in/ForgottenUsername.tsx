// Asks the clinic for a forgotten username. Whether it knows the number is never said here.
import { type FormEvent, useState } from "react";
import { useOneWrite } from "../../kit/use-one-write.ts";
import { ppBtnPrimary, ppBtnText, ppType } from "../look/style-tokens.ts";
import { usePortal } from "../portal-context.ts";
import { PhoneField, type PhoneProps, Problem, type ProblemName } from "./SignInField.tsx";
import styles from "./sign-in.module.css";
import { whyNotDone } from "./why-not-done.ts";

/**
 * The number belongs to the parent, so it is the one already typed at the sign-in and is still
 * there after `onBack`.
 */
export function ForgottenUsername({ phone, onPhone, onBack }: PhoneProps & { onBack: () => void }) {
  const { t, db } = usePortal();
  const { busy, run } = useOneWrite();
  const [isSent, setSent] = useState(false);
  const [problem, setProblem] = useState<ProblemName | null>(null);

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void run(async () => {
      setProblem(null);
      // Read before the request, since the network may come or go while it runs. If there was one,
      // a "network" failure may still have reached the clinic, so the patient reads "unclear". If
      // there was none, `whyNotDone` picks the text.
      const mayArrive = navigator.onLine;
      // Only the copy that is sent is trimmed; the field keeps what was typed.
      const answer = await db.askForUsername(phone.trim());
      // The note then takes the form's place, so the same request can't be sent again from here.
      // The way back stays below either of them.
      if (answer.ok) setSent(true);
      else if (answer.reason === "network" && mayArrive) setProblem("unclear");
      else setProblem(whyNotDone(answer.reason, "bkErrInvalid"));
    });
  };
  return (
    <>
      {isSent ? (
        <p role="status" style={ppType.body}>
          {t.forgotUserNote}
        </p>
      ) : (
        <form className={styles.form} onSubmit={submit} data-portal-forgot-form="">
          <p className={styles.soft} style={ppType.small}>
            {t.forgotUserLede}
          </p>
          <PhoneField phone={phone} onPhone={onPhone} autoFocus />
          <Problem name={problem} />
          <button type="submit" style={ppBtnPrimary()} data-btn="solid" aria-disabled={busy}>
            {busy ? t.forgotUserSending : t.forgotUserSubmit}
          </button>
        </form>
      )}
      <button type="button" style={ppBtnText()} data-btn="" onClick={onBack}>
        {t.forgotUserBack}
      </button>
    </>
  );
}
