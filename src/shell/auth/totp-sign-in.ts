// The second step of a sign-in: the authenticator app's six digits. They raise the session that the password opened.
import { type FormEvent, useRef, useState } from "react";
import { signedInPerson } from "../../data/requests/held-session.ts";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { signInPath } from "../../data/requests/sign-in-path.ts";
import { latinDigits } from "../../data/tables/latin-digits.ts";
import { useShellRouter } from "../routes/router.ts";
import { destinationOf, openDestination } from "./destinations.ts";
import { findVerifiedTotpFactorId, stepUpRequiredFor } from "./second-factor.ts";
import { failureOf, type SignInFailure } from "./sign-in-failure.ts";

/** The first six digits of a typed or pasted code. Arabic digits count too. */
function codeDigits(text: string): string {
  return latinDigits(text).replace(/\D/g, "").slice(0, 6);
}

/** Null when the person may go on. */
async function verifyCode(code: string): Promise<SignInFailure | null> {
  const backend = getBackendClient();
  const factors = await backend.listFactors();
  if (factors.error) return failureOf(factors.error);
  const factorId = findVerifiedTotpFactorId(factors.data);
  if (!factorId) return null; // the second factor was switched off meanwhile
  const challenge = await backend.challengeFactor(factorId);
  if (challenge.error) return failureOf(challenge.error);
  const { error } = await backend.verifyFactor(factorId, challenge.data.id, code);
  if (!error) return null;
  // The code may have been taken and only the answer lost. Browsers then send it again by themselves, and it is refused
  // because it works once. The session tells which.
  const { data: session } = await backend.refreshSession();
  return session && !stepUpRequiredFor(session.user, session.access_token) ? null : failureOf(error);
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
    if (busy || code.length !== 6) return;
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
