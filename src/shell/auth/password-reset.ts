// Requests the mail whose link lets a person choose a new password.
import { useEffect, useRef, useState } from "react";
import { apiUrl } from "../../data/requests/api-fetch.ts";
import { RESET_ENTRIES } from "../../data/tables/reset-entries.ts";
import type { CaptchaHandle } from "./CaptchaWidget.tsx";

/** "unknown": nobody has this e-mail. "blocked": not now, try again later. "unreached": there was no usable answer. */
type Outcome = "sent" | "unknown" | "blocked" | "unreached";

const LIMIT_MS = 8000;
const PAUSE_SECONDS = 60;

async function askForMail(
  email: string,
  turnstileToken: string | null,
  nextPath: string | null,
): Promise<Outcome> {
  const next = nextPath && RESET_ENTRIES.includes(nextPath) ? { next: nextPath } : {};
  try {
    const response = await fetch(apiUrl("/api/auth/reset-request"), {
      method: "POST",
      credentials: "omit",
      headers: { "content-type": "application/json" },
      body: JSON.stringify({ email, turnstileToken, ...next }),
      signal: AbortSignal.timeout(LIMIT_MS),
    });
    if (response.status >= 500) return "unreached";
    if (!response.ok) return "blocked";
    const answer = await response.json().catch(() => null);
    return answer?.status === "unknown" ? "unknown" : "sent";
  } catch {
    return "unreached";
  }
}

/** Keeps its state while the panel is closed. */
export function usePasswordReset(nextPath: string | null) {
  const [email, setEmail] = useState("");
  const [sending, setSending] = useState(false);
  const [result, setResult] = useState<Outcome | null>(null);
  const [secondsLeft, countDown] = useCountdown();
  const captcha = useRef<CaptchaHandle>(null);
  const token = useRef<string | null>(null);

  async function requestPasswordReset() {
    const address = email.trim();
    if (sending || secondsLeft > 0 || !address) return;
    setSending(true);
    setResult(null);
    const outcome = await askForMail(address, token.current, nextPath);
    // A token is good for one request.
    token.current = null;
    captcha.current?.reset();
    setSending(false);
    setResult(outcome);
    if (outcome === "sent") countDown(PAUSE_SECONDS);
  }

  function startOver() {
    setResult(null);
    setEmail("");
  }

  return { email, setEmail, sending, result, secondsLeft, captcha, token, requestPasswordReset, startOver };
}

/** Reads the clock instead of counting ticks: timers run late while the person looks for the mail in another tab. */
function useCountdown(): [number, (seconds: number) => void] {
  const [end, setEnd] = useState<number | null>(null);
  const [left, setLeft] = useState(0);

  useEffect(() => {
    if (end === null) return;
    const ticking = setInterval(() => {
      const seconds = Math.max(0, Math.round((end - performance.now()) / 1000));
      setLeft(seconds);
      if (seconds === 0) setEnd(null);
    }, 1000);
    return () => clearInterval(ticking);
  }, [end]);

  const start = (seconds: number) => {
    setLeft(seconds);
    setEnd(performance.now() + seconds * 1000);
  };
  return [left, start];
}
