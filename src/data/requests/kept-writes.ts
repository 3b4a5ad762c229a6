// A page that is loaded anew breaks off what it is doing. What somebody has just saved must lie in the device's queue before
// that, or be answered.
import { unansweredWrites } from "./api-fetch.ts";
import { withinTime } from "./within-time.ts";

const WAIT_MS = 3000;

/** Resolves when nothing would be lost with the page. After 3 seconds it does even if an answer is still missing. */
export const writesAreKept = (): Promise<void> => withinTime(settle(), WAIT_MS).catch(() => {});

async function settle(): Promise<void> {
  // One step of a write may follow another.
  while (unansweredWrites().length > 0) await Promise.allSettled(unansweredWrites());
}
