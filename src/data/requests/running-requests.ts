// How many requests are running, so that what isn't urgent can wait for them.
let running = 0;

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
