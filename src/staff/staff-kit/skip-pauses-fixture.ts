// For tests of what the app does after a short pause: a second try, a search once nobody types on, a press on a row that
// has just moved.
import { onTestFinished, vi } from "vitest";

/** Until the test ends, such pauses pass at once. Time limits, which are longer, stay as they are. */
export function skipPauses(longestMs = 500): void {
  const wait = globalThis.setTimeout;
  const timers = vi
    .spyOn(globalThis, "setTimeout")
    .mockImplementation(((run: () => void, ms = 0, ...rest: []) =>
      wait(run, ms > longestMs ? ms : 0, ...rest)) as typeof setTimeout);
  const { animate } = Element.prototype;
  const rests = vi.spyOn(Element.prototype, "animate").mockImplementation(function (this: Element, ...how) {
    const rest = animate.apply(this, how);
    rest.finish();
    return rest;
  });
  onTestFinished(() => {
    timers.mockRestore();
    rests.mockRestore();
  });
}
