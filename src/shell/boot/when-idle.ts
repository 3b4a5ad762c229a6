// Runs work later, when the processor is idle and no request is running, so that it doesn't slow down what the person
// is waiting for.
import { isAsking } from "../../data/requests/running-requests.ts";

/** A processor that is never idle is not waited for any longer. */
const IDLE_WAIT_MS = 3000;
const LOOK_AGAIN_MS = 200;
/** After this time the work runs even if a request still hangs. */
const LATEST_MS = 10_000;

let isRunning = false;

/** Whether the code that asks was put off by `whenIdle`: nobody waits for it. */
export const isUnhurried = (): boolean => isRunning;

/** For work that goes on after a pause: nobody waits for that either. */
export function unhurried<Result>(work: () => Result): Result {
  const before = isRunning;
  isRunning = true;
  try {
    return work();
  } finally {
    isRunning = before;
  }
}

/**
 * Returns the function that calls it off. `besideRequests`: the work only fetches, which may go on beside the requests
 * that the person is waiting for.
 */
export function whenIdle(work: () => void, { besideRequests = false } = {}): () => void {
  const run = () => unhurried(work);
  const latest = Date.now() + LATEST_MS;
  let callOff = () => {};
  // While a page opens, one request follows the other after a short pause.
  let wasQuiet = false;
  const look = () => {
    if (besideRequests) return run();
    const isQuiet = !isAsking();
    if ((isQuiet && wasQuiet) || Date.now() > latest) return run();
    wasQuiet = isQuiet;
    const timer = setTimeout(look, LOOK_AGAIN_MS);
    callOff = () => clearTimeout(timer);
  };
  if ("requestIdleCallback" in window) {
    const idle = requestIdleCallback(look, { timeout: IDLE_WAIT_MS });
    callOff = () => cancelIdleCallback(idle);
  } else {
    const timer = setTimeout(look, IDLE_WAIT_MS);
    callOff = () => clearTimeout(timer);
  }
  return () => callOff();
}
