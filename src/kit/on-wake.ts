// Tells when the device has slept. The browser doesn't say so if the page stays in view, and on some systems timers and
// `performance.now()` stand still meanwhile. So somebody has to look at the clock.
const BEAT_MS = 1000;
/** A busy device may look late too. */
const SLEPT_MS = 30_000;

const runs = new Set<() => void>();
let beat: ReturnType<typeof setInterval> | undefined;

function watch(): void {
  let last = Date.now();
  beat = setInterval(() => {
    const passed = Date.now() - last;
    last += passed;
    // Somebody may also have set the clock, back too.
    if (Math.abs(passed) > SLEPT_MS) for (const run of [...runs]) run();
  }, BEAT_MS);
}

/** `run` must be a function of its own for every call. Returns the function that ends it. */
export function onWake(run: () => void): () => void {
  if (runs.size === 0) watch();
  runs.add(run);
  return () => {
    if (runs.delete(run) && runs.size === 0) clearInterval(beat);
  };
}
