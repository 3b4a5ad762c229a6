// Signing in with e-mail and password: what happens on submit, and which problem the form then shows.
import { type FormEvent, useEffect, useRef, useState } from "react";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { signInPath } from "../../data/requests/sign-in-path.ts";
import { useShellRouter } from "../routes/router.ts";
import { destinationOf, openDestination } from "./destinations.ts";
import { probeEmailExists } from "./email-probe.ts";
import { stepUpRequiredFor } from "./second-factor.ts";
import { failureOf, type SignInFailure } from "./sign-in-failure.ts";

/** "session-lost": the sign-in worked, but the browser did not keep the session. */
export type SignInProblem = SignInFailure | "no-account" | "session-lost";

type PasswordSignIn = {
  /** The account that is signed in now may not use the staff app. */
  noAccess: boolean;
  nextPath: string | null;
};

export function usePasswordSignIn({ noAccess, nextPath }: PasswordSignIn) {
  const router = useShellRouter();
  const [busy, setBusy] = useState(false);
  const [problem, setProblem] = useState<SignInProblem | null>(null);
  const attempts = useRef(0);

  useEffect(() => {
    if (noAccess) void getBackendClient().signOut("local");
  }, [noAccess]);

  async function submitPasswordSignIn(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    if (busy) return;
    // Read before the first await: React clears currentTarget once the handler has given up
    // control.
    const fields = new FormData(event.currentTarget);
    const email = String(fields.get("email")).trim();
    // Not trimmed, unlike the address: spaces can belong to a password.
    const password = String(fields.get("password"));
    const attempt = ++attempts.current;
    setBusy(true);
    setProblem(null);

    const backend = getBackendClient();
    const { data: session, error } = await backend.signInWithPassword(email, password);
    if (error) {
      const failure = failureOf(error);
      setProblem(failure);
      // Free again before the probe, so that the person can try another password meanwhile. If
      // attempt 1 is still probing when attempt 2 starts, attempts.current is 2 and the late
      // "no-account" of attempt 1 is dropped.
      setBusy(false);
      if (failure !== "refused" || (await probeEmailExists(email)) !== "missing") return;
      if (attempt === attempts.current) setProblem("no-account");
      return;
    }

    // A successful answer does not prove that the browser stored the session, so it is read back.
    // Only an empty result without an error counts as lost; a failed read lets the sign-in go on.
    const kept = await backend.readSession();
    if (!kept.error && !kept.data) {
      setProblem("session-lost");
      setBusy(false);
      return;
    }
    // busy stays true on both ways out from here, so the form cannot be sent again while the next
    // page opens.
    if (stepUpRequiredFor(session.user, session.access_token)) {
      router.replace(signInPath("mfa-required", nextPath));
      return;
    }
    openDestination(router, await destinationOf(nextPath));
  }

  return { submitPasswordSignIn, busy, problem };
}
