// Identical reads at the same time share one request.
import { settledWrites } from "./api-fetch.ts";

type RunningRead = { answer: Promise<unknown>; writesBefore: number };
const runningReads = new Map<string, RunningRead>();

/**
 * Joins the read with this name that is still running, or else begins it. When a write has settled since that one began,
 * its answer may be from before the write, so a new one begins too.
 */
export function shareRead<Answer>(name: string, begin: () => Promise<Answer>): Promise<Answer> {
  const running = runningReads.get(name);
  if (running?.writesBefore === settledWrites()) return running.answer as Promise<Answer>;
  const answer = begin().finally(() => {
    if (runningReads.get(name) === read) runningReads.delete(name);
  });
  const read: RunningRead = { answer, writesBefore: settledWrites() };
  runningReads.set(name, read);
  return answer;
}

/** Reads that are still running are not joined any more. */
export const forgetRunningReads = (): void => runningReads.clear();
