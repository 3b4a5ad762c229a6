// For tests of what the app does after a short pause, such as a second try, or a search once nobody types on.
import { onTestFinished, vi } from "vitest";

const LONGEST_PAUSE_MS = 500;

/** Until the test ends, short pauses pass at once. Time limits stay as long as they are. */
export function skipPauses(): void {
  const wait = globalThis.setTimeout;
  const spy = vi
    .spyOn(globalThis, "setTimeout")
    .mockImplementation(((run: () => void, ms = 0, ...rest: []) =>
      wait(run, ms > LONGEST_PAUSE_MS ? ms : 0, ...rest)) as typeof setTimeout);
  onTestFinished(() => spy.mockRestore());
}
