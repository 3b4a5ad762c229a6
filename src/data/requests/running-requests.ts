// Which requests are running, so that what isn't urgent can wait for them.
const running = new Set<Promise<unknown>>();

const LOOK_AGAIN_MS = 200;

export const isAsking = (): boolean => running.size > 0;

/** Counts a request until it has been answered or has failed. */
export async function countRequest<Answer>(request: Promise<Answer>): Promise<Answer> {
  running.add(request);
  try {
    return await request;
  } finally {
    running.delete(request);
  }
}

/** When the session has ended, the requests that noticed it never settle, and nothing should wait for them. */
export const forgetRequests = (): void => running.clear();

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
