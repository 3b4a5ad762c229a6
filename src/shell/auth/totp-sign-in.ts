// The second step of a sign-in: the authenticator app's six digits. They raise the session that the password opened.
import { type FormEvent, useRef, useState } from "react";
import { getBackendClient } from "../../data/requests/hosted-client.ts";
import { latinDigits } from "../../data/tables/latin-digits.ts";
import { personaHomePath } from "./destinations.ts";
import { loadPage } from "./load-page.ts";
import { findVerifiedTotpFactorId } from "./second-factor.ts";

/** The first six digits of a typed or pasted code. Arabic digits count too. */
function codeDigits(text: string): string {
  return latinDigits(text).replace(/\D/g, "").slice(0, 6);
}

async function verifyCode(code: string): Promise<"verified" | "refused" | "not-asked"> {
  const backend = getBackendClient();
  const factorId = findVerifiedTotpFactorId((await backend.listFactors()).data);
  if (!factorId) return "not-asked";
  const challenge = await backend.challengeFactor(factorId);
  if (!challenge.data) return "not-asked";
  const { error } = await backend.verifyFactor(factorId, challenge.data.id, code);
  return error ? "refused" : "verified";
}

export function useTotpSignIn(nextPath: string | null) {
  const [code, setCode] = useState("");
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  const codeField = useRef<HTMLInputElement>(null);

  function changeCode(text: string) {
    setCode(codeDigits(text));
    setFailed(false);
  }

  async function submitTotpCode(event: FormEvent<HTMLFormElement>) {
    event.preventDefault();
    if (busy) return;
    if (code.length !== 6) {
      setFailed(true);
      return;
    }
    setBusy(true);
    setFailed(false);
    const outcome = await verifyCode(code);
    if (outcome !== "verified") {
      if (outcome === "refused") setCode("");
      setFailed(true);
      setBusy(false);
      codeField.current?.focus();
      return;
    }
    if (nextPath) {
      loadPage(nextPath);
      return;
    }
    const profile = await getBackendClient().readEffectiveProfile();
    loadPage(personaHomePath(profile.data?.role));
  }

  async function changeUser() {
    if (busy) return;
    setBusy(true);
    const { error } = await getBackendClient().signOut("local");
    if (!error) {
      loadPage("/login");
      return;
    }
    setFailed(true);
    setBusy(false);
  }

  return { code, codeField, busy, failed, changeCode, submitTotpCode, changeUser };
}
