// Turns the codes of the owner's authenticator app on and off. The factors may have changed in another window or on another
// device, and answers may be lost, so every step first asks the sign-in service which there are.
import { useRef, useState } from "react";
import { getBackendClient } from "../../../data/requests/hosted-client.ts";
import { useOneWrite } from "../../../kit/use-one-write.ts";
import { checkCode, codeDigits } from "../../../shell/auth/one-time-code.ts";
import { findVerifiedTotpFactorId } from "../../../shell/auth/second-factor.ts";
import { failureOf, type SignInFailure } from "../../../shell/auth/sign-in-failure.ts";
import { useRead } from "../../workspace/reads/use-read.ts";
import { useStaff } from "../../workspace/staff-context.tsx";
import { SECOND_FACTOR_TEXTS } from "./second-factor-texts.ts";

/** An authenticator that waits for its first code. Its key is kept nowhere but here. */
type Enrolment = { id: string; picture: string; secret: string };

async function readIsOn(): Promise<boolean> {
  const factors = await getBackendClient().listFactors();
  // Browsers throw this type without a network, so the factors are read again once it is back.
  if (factors.error) throw new TypeError(factors.error.message);
  return findVerifiedTotpFactorId(factors.data) !== null;
}

export function useSecondFactor() {
  const { lang, showToast, showFailure } = useStaff();
  const texts = SECOND_FACTOR_TEXTS[lang];
  /** A higher number asks anew, and no older answer shows meanwhile. */
  const [reading, setReading] = useState(0);
  const isOn = useRead(`secondFactor ${reading}`, readIsOn);
  const { busy, run } = useOneWrite();
  const [step, setStep] = useState<Enrolment | "disabling" | null>(null);
  const [code, setCode] = useState("");
  const codeField = useRef<HTMLInputElement>(null);
  const backend = getBackendClient();

  function go(next: typeof step) {
    setStep(next);
    setCode("");
  }

  const readAnew = () => setReading((last) => last + 1);

  function finish(nowOn: boolean) {
    go(null);
    isOn.change(() => nowOn);
  }

  /** A code stays in the field unless it was refused. */
  function tell(failure: SignInFailure) {
    if (failure === "refused") setCode("");
    showFailure(texts[failure]);
    codeField.current?.focus();
  }

  async function enable() {
    const factors = await backend.listFactors();
    if (factors.error) return showFailure(texts.startFailed);
    if (findVerifiedTotpFactorId(factors.data)) return finish(true);
    // Those that were begun and never confirmed.
    for (const { id, factor_type } of factors.data) {
      if (factor_type === "totp") await backend.unenrolFactor(id);
    }
    const { data } = await backend.enrolFactor(`tavrin-owner-${Date.now()}`);
    if (!data?.totp) return showFailure(texts.startFailed);
    go({ id: data.id, picture: data.totp.qr_code, secret: data.totp.secret });
  }

  async function confirm({ id }: Enrolment) {
    const factors = await backend.listFactors();
    if (factors.error) return tell("unreached");
    const verified = findVerifiedTotpFactorId(factors.data);
    if (verified) {
      // An earlier code was taken and its answer lost. Only a renewed session counts as having passed it.
      if (verified === id) await backend.refreshSession();
      finish(true);
      return showToast(texts.enabled);
    }
    if (!factors.data.some((factor) => factor.id === id)) {
      // Another window has begun anew, which makes this key worthless.
      finish(false);
      return showFailure(texts.startFailed);
    }
    const failure = await checkCode(id, code, ({ user }) => findVerifiedTotpFactorId(user.factors) === id);
    if (failure) return tell(failure);
    finish(true);
    showToast(texts.enabled);
  }

  async function cancelEnrolment({ id }: Enrolment) {
    const { error } = await backend.unenrolFactor(id);
    if (error && failureOf(error) === "refused") {
      // A code was taken and its answer lost, so it is on. Only a renewed session has passed the code and may remove it.
      await backend.refreshSession();
      await backend.unenrolFactor(id);
    }
    go(null);
    readAnew();
  }

  async function disable() {
    const factors = await backend.listFactors();
    if (factors.error) return tell("unreached");
    const id = findVerifiedTotpFactorId(factors.data);
    if (!id) return finish(false);
    // The session may have passed an earlier code, so it proves nothing about this one.
    const failure = await checkCode(id, code, () => false);
    if (failure) return tell(failure);
    await backend.unenrolFactor(id);
    const left = await backend.listFactors();
    if (left.error) {
      go(null);
      readAnew();
      return showFailure(texts.unreached);
    }
    const next = findVerifiedTotpFactorId(left.data);
    if (next === id) {
      setCode("");
      codeField.current?.focus();
      return showFailure(texts.notDisabled);
    }
    finish(next !== null);
    if (next) showFailure(texts.anotherLeft);
    else showToast(texts.disabled);
  }

  return {
    isOn,
    readAnew,
    step,
    busy,
    code: { value: code, onChange: (text: string) => setCode(codeDigits(text)), ref: codeField },
    enable: () => run(enable),
    confirm: (enrolment: Enrolment) => run(() => confirm(enrolment)),
    cancelEnrolment: (enrolment: Enrolment) => run(() => cancelEnrolment(enrolment)),
    askToDisable: () => go("disabling"),
    keepOn: () => go(null),
    disable: () => run(disable),
  };
}
