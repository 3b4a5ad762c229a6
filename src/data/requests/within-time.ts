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
  let giveUp = () => {};
  // Patients' older phones have no `Promise.withResolvers`.
  const limit = new Promise<never>((_, reject) => {
    giveUp = () => reject(complain());
  });
  const timer = setTimeout(giveUp, ms);
  const stopWatching = watch(giveUp);
  try {
    return await Promise.race([answer, limit]);
  } finally {
    clearTimeout(timer);
    stopWatching();
  }
}
