// For tests of rows that have just moved. On a slow machine half a second is over before the next press comes.
import { onTestFinished, vi } from "vitest";

/** From now on such rows take no press until the returned function is called. It resolves when the app knows that they do. */
export function keepMovedRowsResting(): () => Promise<unknown> {
  const { animate } = Element.prototype;
  const resting: Animation[] = [];
  const spy = vi.spyOn(Element.prototype, "animate").mockImplementation(function (this: Element, ...how) {
    const rest = animate.apply(this, how);
    rest.pause();
    resting.push(rest);
    return rest;
  });
  onTestFinished(() => spy.mockRestore());
  return () => {
    spy.mockRestore();
    for (const rest of resting) rest.play();
    return Promise.allSettled(resting.map(({ finished }) => finished));
  };
}

/** The same from the next press on. What the page itself moves before it, however late, rests only for a moment. */
export function keepRestingFromPress(): () => void {
  let letGo: () => unknown = () => {};
  const begin = () => {
    letGo = keepMovedRowsResting();
  };
  addEventListener("pointerdown", begin, { capture: true, once: true });
  return () => letGo();
}
