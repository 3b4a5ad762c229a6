// How many requests are running, so that what isn't urgent can wait for them.
let running = 0;

const LOOK_AGAIN_MS = 200;

export const isAsking = (): boolean => running > 0;

/** Counts a request until it has been answered or has failed. */
export async function countRequest<Answer>(request: Promise<Answer>): Promise<Answer> {
  running += 1;
  try {
    return await request;
  } finally {
    running -= 1;
  }
}

/** Resolves when no request is running. After so many milliseconds it does even if one still hangs. */
export async function whenQuiet(latestMs: number): Promise<void> {
  const latest = Date.now() + latestMs;
  // While a page opens, one request follows the other after a short pause.
  let wasQuiet = false;
  while (Date.now() <= latest) {
    const isQuiet = !isAsking();
    if (isQuiet && wasQuiet) return;
    wasQuiet = isQuiet;
    await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS));
  }
}
