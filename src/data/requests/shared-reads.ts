// Identical reads at the same time share one request.
import { settledWrites } from "./api-fetch.ts";
import { signedInPerson } from "./held-session.ts";

type RunningRead = {
  answer: Promise<unknown>;
  writesBefore: number;
  /** Who was signed in when it was begun by `readAhead`. */
  aheadFor?: string;
};
const runningReads = new Map<string, RunningRead>();

/**
 * Joins the read with this name that is still running, or else begins it. When a write has settled since that one began,
 * its answer may be from before the write, so a new one begins too.
 */
export function shareRead<Answer>(name: string, begin: () => Promise<Answer>): Promise<Answer> {
  const running = runningReads.get(name);
  if (running && "aheadFor" in running) {
    runningReads.delete(name);
    const isTheirs = running.aheadFor === signedInPerson() && running.writesBefore === settledWrites();
    if (isTheirs) return shareRead(name, () => (running.answer as Promise<Answer>).catch(begin));
  } else if (running?.writesBefore === settledWrites()) {
    return running.answer as Promise<Answer>;
  }
  const answer = begin().finally(() => {
    if (runningReads.get(name) === read) runningReads.delete(name);
  });
  const read: RunningRead = { answer, writesBefore: settledWrites() };
  runningReads.set(name, read);
  return answer;
}

const KEPT_AHEAD_MS = 15_000;

/**
 * Begins a read before the code has run that needs its answer. The first to ask gets that answer, also when it has come by
 * then. When it fails, or somebody else has signed in meanwhile, it is as if nobody had asked.
 */
export function readAhead(name: string, begin: () => Promise<unknown>): void {
  const read: RunningRead = { answer: begin(), writesBefore: settledWrites(), aheadFor: signedInPerson() };
  const forget = () => {
    if (runningReads.get(name) === read) runningReads.delete(name);
  };
  runningReads.set(name, read);
  read.answer.catch(forget);
  setTimeout(forget, KEPT_AHEAD_MS);
}

/** Reads that are still running are not joined any more. */
export const forgetRunningReads = (): void => runningReads.clear();
