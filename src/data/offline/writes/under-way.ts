// A write is under way while the screen that made it waits for the clinic's own answer. It lies in the queue already, but
// only its own page may send it. So the page holds a lock with the write's mark, which the browser takes away when the
// page is closed or crashes. After that the write waits like any other.
import { queueLetWait, queueListUnderWay } from "../device/stored-queue.ts";
import type { OfflineScope } from "../scope.ts";
import { ANSWER_LIMIT_MS } from "./answer-limit.ts";
import { refreshDepth } from "./queue-depth.ts";

/** No screen waits for so long. The device may have put its page to sleep, which then still holds the lock. */
const LONGEST_MS = 3 * ANSWER_LIMIT_MS;

/** The writes of this page that are under way. */
const here = new Set<Promise<unknown>>();

export const writesUnderWay = (): Promise<unknown>[] => [...here];

/** `run` gets the mark of the new write. */
export function asUnderWay<Answer>(run: (mark: string) => Promise<Answer>): Promise<Answer> {
  const mark = `tvr.write.${crypto.randomUUID()}`;
  const answer = navigator.locks ? navigator.locks.request(mark, () => run(mark)) : run(mark);
  const forget = () => void here.delete(answer);
  here.add(answer);
  answer.then(forget, forget);
  return answer;
}

/** Resolves when the write is no longer under way, or when `limit` ends. Pages that wait share the lock. */
export async function whenOver(mark: string, limit = AbortSignal.timeout(LONGEST_MS)): Promise<void> {
  await navigator.locks?.request(mark, { mode: "shared", signal: limit }, () => {}).catch(() => {});
}

/** Writes whose page is gone wait from now on. */
export async function adoptWrites(scope: OfflineScope): Promise<void> {
  const rows = await queueListUnderWay(scope);
  if (rows.length === 0) return;
  const locks = await navigator.locks?.query();
  const isHeld = (mark: string) =>
    !locks || locks.held?.some(({ name, mode }) => name === mark && mode === "exclusive");
  for (const { seq, underWay } of rows) {
    // `abs`, because the device's clock may have been changed
    const isFresh = Math.abs(Date.now() - underWay.since) < LONGEST_MS;
    if (!isFresh || !isHeld(underWay.mark)) await queueLetWait(scope, seq);
  }
  await refreshDepth(scope);
}
