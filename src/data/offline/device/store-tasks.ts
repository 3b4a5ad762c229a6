// What this page has under way in its databases. Safari freezes a page that somebody leaves, together with its running
// transactions, and every other page waits for those. So they are broken off when the page is left, and run again when
// somebody comes back to it. What a database doesn't answer for too long is broken off for good.
import { STORE_OPEN_LIMIT_MS } from "../../settings.ts";

/** The time limit is counted in steps: however long a device sleeps in between, that uses up only one. */
const STEPS = 10;
const STAY_MS = 1000;
/** Too short to do anything on another page. */
const MOMENT_MS = 3000;

export class IdbTimeoutError extends Error {
  constructor(database: string) {
    super(`idb ${database} did not answer within ${STORE_OPEN_LIMIT_MS}ms`);
    this.name = "IdbTimeoutError";
  }
}

class PageLeftError extends Error {}

type Attempt<Result> = {
  result: Promise<Result>;
  /** Makes `result` fail with this reason. Does nothing while something may still be stored. */
  breakOff(reason: Error): void;
};
/** `steps`: how many have passed since the database last answered. */
type Task = Pick<Attempt<unknown>, "breakOff"> & { database: string; steps: number };

const running = new Set<Task>();
let away: PromiseWithResolvers<void> | null = null;
let stay: ReturnType<typeof setTimeout> | undefined;
let leftAt: number | undefined;
let msAway = 0;

/** Tells from now on whether the page was left and shown again. Meanwhile people work on other pages. */
export function watchAbsence() {
  const before = msAway;
  return {
    /** Another page may have sent what waits, and newer changes too. */
    wasLeft: () => msAway > before,
    /** Somebody may have done the same elsewhere, or changed it. So what begins only now would replace something newer. */
    isTooLate: () => msAway - before > MOMENT_MS,
  };
}

/** `begin` is called again when the page was left meanwhile. */
export async function runTask<Result>(database: string, begin: () => Attempt<Result>): Promise<Result> {
  for (;;) {
    while (away) await away.promise;
    const { result, breakOff } = begin();
    const task = { database, breakOff, steps: 0 };
    running.add(task);
    const timer = setInterval(() => {
      task.steps += 1;
      if (task.steps >= STEPS) breakOff(new IdbTimeoutError(database));
    }, STORE_OPEN_LIMIT_MS / STEPS);
    try {
      const answer = await result;
      // The others had to wait for this one.
      for (const other of running) if (other.database === database) other.steps = 0;
      return answer;
    } catch (error) {
      if (!(error instanceof PageLeftError)) throw error;
    } finally {
      clearInterval(timer);
      running.delete(task);
    }
  }
}

function comeBack(): void {
  clearTimeout(stay);
  away?.resolve();
  away = null;
}

globalThis.addEventListener?.("pageshow", () => {
  // Also when somebody has set the device's clock back.
  if (leftAt !== undefined) msAway += Math.max(1, Math.abs(Date.now() - leftAt));
  leftAt = undefined;
  comeBack();
});
globalThis.addEventListener?.("pagehide", () => {
  leftAt = Date.now();
  away ??= Promise.withResolvers();
  for (const { breakOff } of running) breakOff(new PageLeftError());
  // Timers stand still in a frozen page. A page that isn't left after all must have its store again.
  stay = setTimeout(comeBack, STAY_MS);
});
