// A write is under way while the screen that made it waits for the clinic's own answer. It lies in the queue already, but
// only its own page may send it. So the page holds a lock for each, which the browser takes away when the page is closed
// or crashes. After that the write waits like any other.
import { queueLetWait, queueListUnderWay } from "../device/stored-queue.ts";
import type { OfflineScope } from "../scope.ts";
import { refreshDepth } from "./queue-depth.ts";

/** The writes of this page that are under way. */
const here = new Set<Promise<unknown>>();

/** The locks of writes that are no longer under way, as far as this page knows. */
const over = new Set<string>();

export const writesUnderWay = (): Promise<unknown>[] => [...here];

/** `run` gets the name of the new write's lock. */
export function asUnderWay<Answer>(run: (lock: string) => Promise<Answer>): Promise<Answer> {
  const lock = `tvr.write.${crypto.randomUUID()}`;
  let own: Promise<Answer> | undefined;
  const held = navigator.locks.request(lock, () => {
    own = run(lock);
    return own;
  });
  // Safari takes the lock away when somebody leaves the page, but the write goes on when they come back.
  const answer = held.catch((error) => own ?? Promise.reject(error));
  const forget = () => void here.delete(answer);
  here.add(answer);
  answer.then(forget, forget);
  return answer;
}

/** Resolves when the write is no longer under way, or after this time. */
export async function whenOver(lock: string, ms: number): Promise<void> {
  const limit = new AbortController();
  const timer = setTimeout(() => limit.abort(), ms);
  await navigator.locks.request(lock, { mode: "shared", signal: limit.signal }, () => {}).catch(() => {});
  clearTimeout(timer);
}

/** For a write whose page has been silent for so long that the device must have put it to sleep. */
export const noteOver = (lock: string) => void over.add(lock);

export const isUnderWay = ({ underWay }: { underWay?: string }) => Boolean(underWay && !over.has(underWay));

/** Writes whose page is gone wait from now on. */
export async function adoptWrites(scope: OfflineScope): Promise<void> {
  const rows = await queueListUnderWay(scope);
  if (rows.length === 0) return;
  const { held = [] } = await navigator.locks.query();
  const isHeld = (lock: string) => held.some(({ name, mode }) => name === lock && mode === "exclusive");
  for (const { seq, underWay } of rows) {
    if (!isHeld(underWay)) noteOver(underWay);
    if (!isUnderWay({ underWay })) await queueLetWait(scope, seq);
  }
  await refreshDepth(scope);
}
