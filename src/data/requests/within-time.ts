/**
 * Rejects when the answer takes longer than `ms`, with the error that `complain` makes. `watch` gets a function that does so at
 * once, and returns the one that ends the watch.
 */
export async function withinTime<Answer>(
  answer: Promise<Answer>,
  ms: number,
  complain = () => new Error("no answer in time"),
  watch: (giveUp: () => void) => () => void = () => () => {},
): Promise<Answer> {
  const limit = Promise.withResolvers<never>();
  const giveUp = () => limit.reject(complain());
  const timer = setTimeout(giveUp, ms);
  const stopWatching = watch(giveUp);
  try {
    return await Promise.race([answer, limit.promise]);
  } finally {
    clearTimeout(timer);
    stopWatching();
  }
}
