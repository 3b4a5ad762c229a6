// Some lines refuse no request, but swallow all of them. When nothing that was asked has brought an answer for 3 seconds, the
// clinic counts as silent until its next answer. Then the device's copies show at once, and what people write waits on the
// device. One answer may take long by itself, so the clinic is asked something short meanwhile. Lines that are only slow are
// known by their last answers, and get more time.
import { apiFetch } from "./api-fetch.ts";
import { isKeptPage, PAGE_WAIT_MS } from "./kept-page.ts";
import { ofSession } from "./of-session.ts";

const MOST_PATIENCE_MS = 15_000;
/** The time that a slow answer has gained shrinks to so much with every quick one. */
const SHRINKS = 0.8;

/** The device opens a page of its own only after the clinic has been silent for as long. */
let silent = isKeptPage();
let patienceMs = PAGE_WAIT_MS;
let timer: ReturnType<typeof setTimeout> | undefined;
let answers = 0;
const questions = ofSession(() => new Set<Promise<unknown>>());
const listeners = new Set<() => void>();

export const isSilent = (): boolean => silent;

/** How long an answer may take before the clinic counts as silent. */
export const patience = (): number => patienceMs;

/** How often the clinic has answered this page. */
export const answersSoFar = (): number => answers;

/** Calls `react` when the clinic falls silent, and when it answers again. The returned function ends that. */
export function watchSilence(react: () => void): () => void {
  const own = () => react();
  listeners.add(own);
  return () => void listeners.delete(own);
}

/** Calls `run` as soon as the clinic is silent. */
export function whenSilent(run: () => void): () => void {
  if (silent) run();
  return watchSilence(() => silent && run());
}

/** For whatever somebody waits for: as long as it lasts, the clinic is expected to answer something. */
export function expectAnswer<Answer>(question: Promise<Answer>): Promise<Answer> {
  const asked = questions();
  asked.add(question);
  if (asked.size === 1) waitAnew();
  const end = () => {
    asked.delete(question);
    if (!isExpecting()) clearTimeout(timer);
  };
  question.then(end, end);
  return question;
}

const isExpecting = () => questions().size > 0;

/** `tookMs`: from the request to its answer. */
export function noteAnswer(tookMs: number): void {
  patienceMs = Math.min(MOST_PATIENCE_MS, Math.max(PAGE_WAIT_MS, 2 * tookMs, SHRINKS * patienceMs));
  answers += 1;
  setSilent(false);
}

/** The line works, though it was not the clinic that answered. */
export function noteSignOfLife(): void {
  if (!silent) waitAnew();
}

function waitAnew(): void {
  clearTimeout(timer);
  if (!isExpecting()) return;
  const askAfterMs = patienceMs / 3;
  timer = setTimeout(() => {
    // For browsers, a request is running until somebody has read its answer.
    apiFetch("/api/staff/session", { cache: "no-store" })
      .then((answer) => answer.text())
      .catch(() => {});
    // Not when the session has ended meanwhile.
    timer = setTimeout(() => isExpecting() && setSilent(true), patienceMs - askAfterMs);
  }, askAfterMs);
}

function setSilent(next: boolean): void {
  const isNew = next !== silent;
  silent = next;
  if (!silent) waitAnew();
  if (isNew) for (const react of [...listeners]) react();
}

// Nobody knows yet how this network is.
globalThis.addEventListener?.("online", () => setSilent(false));
