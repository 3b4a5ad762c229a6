// Runs before every file of browser tests. Vitest looks for an element five times within 270 ms, and then only every 500 ms:
// on a busy machine most tests would wait for nothing. Here it looks every 50 ms.
const key = Object.getOwnPropertySymbols(globalThis).find(
  ({ description }) => description === "vitest:SAFE_TIMERS",
);
const timers: { setTimeout: typeof setTimeout } | undefined = key && Reflect.get(globalThis, key);
if (timers) {
  const wait = timers.setTimeout;
  const waitShorter = (run: () => void, ms?: number) => wait(run, ms === 500 ? 50 : ms);
  Object.assign(timers, { setTimeout: waitShorter });
}
