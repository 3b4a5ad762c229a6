// Runs work later, when the processor is idle and no request is running, so that it doesn't slow down what the person
// is waiting for.
import { whenQuiet } from "../../data/requests/running-requests.ts";

/** A processor that is never idle is not waited for any longer. */
const IDLE_WAIT_MS = 3000;
/** After this time the work runs even if a request still hangs. */
const LATEST_MS = 10_000;

let isRunning = false;

/** Whether the code that asks was put off by `whenIdle`: nobody waits for it. */
export const isUnhurried = (): boolean => isRunning;

/** Runs work that somebody waits for, or that nobody does, whichever code it is called from. */
export function withHurry<Result>(isHurried: boolean, work: () => Result): Result {
  const before = isRunning;
  isRunning = !isHurried;
  try {
    return work();
  } finally {
    isRunning = before;
  }
}

/**
 * Returns the function that calls it off. `besideRequestsWithin`: the work may run beside the requests that the person is
 * waiting for, and begins after so many milliseconds even if the processor is busy.
 */
export function whenIdle(
  work: () => void,
  { besideRequestsWithin }: { besideRequestsWithin?: number } = {},
): () => void {
  const latest = Date.now() + LATEST_MS;
  let isCalledOff = false;
  const begin = async () => {
    if (besideRequestsWithin === undefined) await whenQuiet(latest - Date.now());
    if (!isCalledOff) withHurry(false, work);
  };
  if ("requestIdleCallback" in window) {
    requestIdleCallback(begin, { timeout: besideRequestsWithin ?? IDLE_WAIT_MS });
  } else {
    setTimeout(begin, IDLE_WAIT_MS);
  }
  return () => {
    isCalledOff = true;
  };
}
