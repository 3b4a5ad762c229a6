// The second step of a sign-in: the authenticator app's six digits. They raise the session that the password opened.
import { type FormEvent, useRef, useState } from "react";
import { signedInPerson } from "../../data/requests/held-session.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { signInPath } from "../../data/requests/sign-in-path.ts";
import { useShellRouter } from "../routes/router.ts";
import { destinationOf, openDestination } from "./destinations.ts";
import { checkCode, codeDigits, isWholeCode } from "./one-time-code.ts";
import { findVerifiedTotpFactorId, stepUpRequiredFor } from "./second-factor.ts";
import { failureOf, type SignInFailure } from "./sign-in-failure.ts";

/** Null when the person may go on. */
async function verifyCode(code: string): Promise<SignInFailure | null> {
  const factors = await getBackendClient().listFactors();
  if (factors.error) return failureOf(factors.error);
  const factorId = findVerifiedTotpFactorId(factors.data);
  if (!factorId) return null; // the second factor was switched off meanwhile
  return checkCode(factorId, code, ({ user, access_token }) => !stepUpRequiredFor(user, access_token));
}

export function useTotpSignIn(nextPath: string | null) {
  const router = useShellRouter();
  const [person] = useState(signedInPerson);
  const [code, setCode] = useState("");
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<SignInFailure | null>(null);
  const codeField = useRef<HTMLInputElement>(null);

  function changeCode(text: string) {
    setCode(codeDigits(text));
    setProblem(null);
  }

  async function submitTotpCode(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    if (busy || !isWholeCode(code)) return;
    setBusy(true);
    setProblem(null);
    const failure = await verifyCode(code);
    if (signedInPerson() !== person) {
      // The session has ended, or somebody else has signed in, in another tab.
      router.replace(signInPath("interrupted", nextPath));
      return;
    }
    if (!failure) {
      openDestination(router, await destinationOf(nextPath));
      return;
    }
    if (failure === "refused") setCode("");
    setProblem(failure);
    setBusy(false);
    codeField.current?.focus();
  }

  /** The device is signed out at once, whether or not the service hears of it now. */
  function changeUser() {
    void getBackendClient().signOut("local");
    router.replace("/login");
  }

  return { code, codeField, busy, problem, changeCode, submitTotpCode, changeUser };
}
