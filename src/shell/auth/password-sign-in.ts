// Signing in with e-mail and password: what happens on submit, and which problem the form then shows.
import { type FormEvent, useEffect, useRef, useState } from "react";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { useShellRouter } from "../routes/router.ts";
import { personaHomePath } from "./destinations.ts";
import { probeEmailExists } from "./email-probe.ts";
import { loadPage } from "./load-page.ts";

/** The first three are refusals. "session-lost": the sign-in worked, but the browser did not keep the session. */
export type SignInProblem = "failed" | "throttled" | "no-account" | "session-lost";

const THROTTLE_MESSAGE =
  /rate limit|only request this after|Too many failed sign-in attempts for this account/i;

export function isThrottled(error: { status?: number; code?: string; message?: string }): boolean {
  return (
    error.status === 429 ||
    error.code === "over_request_rate_limit" ||
    THROTTLE_MESSAGE.test(error.message ?? "")
  );
}

type PasswordSignIn = {
  /** The account that is signed in now may not use the staff app. */
  noAccess: boolean;
  nextPath: string | null;
  onSecondFactor: () => void;
};

export function usePasswordSignIn({ noAccess, nextPath, onSecondFactor }: PasswordSignIn) {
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
    const fields = new FormData(event.currentTarget);
    const email = String(fields.get("email")).trim();
    const password = String(fields.get("password"));
    const attempt = ++attempts.current;
    setBusy(true);
    setProblem(null);

    const backend = getBackendClient();
    const { error } = await backend.signInWithPassword(email, password);
    if (error) {
      const throttled = isThrottled(error);
      setProblem(throttled ? "throttled" : "failed");
      setBusy(false);
      if (throttled || (await probeEmailExists(email)) !== "missing") return;
      if (attempt === attempts.current) setProblem("no-account");
      return;
    }

    const assurance = await backend.readAssurance();
    if (assurance.error || (assurance.data.next === "aal2" && assurance.data.current !== "aal2")) {
      onSecondFactor();
      return;
    }
    const session = await backend.readSession();
    if (!session.error && !session.data) {
      setProblem("session-lost");
      setBusy(false);
      return;
    }
    if (nextPath) {
      loadPage(nextPath);
      return;
    }
    // when the role can't be read, this is the home page that every role has
    const profile = await backend.readEffectiveProfile();
    router.replace(personaHomePath(profile.data?.role));
  }

  return { submitPasswordSignIn, busy, problem };
}
