/*
 * Plays the ways of coming back with faked clocks and hand-made events, and counts the calls of
 * one `onReturn` listener. The steps share that listener, so each starts from the clock and the
 * last touch that the step before left behind.
 */
import { afterEach, expect, test, vi } from "vitest";
import { onReturn } from "./on-return.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const touch = (kind: string) => window.dispatchEvent(new Event(kind));

test("somebody comes back to the page, to a device that has slept, and to one that was left alone in view", () => {
  vi.useFakeTimers({
    toFake: ["Date", "performance", "setTimeout", "clearTimeout", "setInterval", "clearInterval"],
  });
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  let returns = 0;
  const stop = onReturn(() => void (returns += 1));
  const comesBack = (how: () => void) => {
    returns = 0;
    how();
    return returns;
  };

  expect(comesBack(() => touch("focus"))).toBe(1);
  // The focus follows 20 ms after the page is shown, within the 300 ms allowed, so both events
  // make one return.
  const toTab = () => {
    document.dispatchEvent(new Event("visibilitychange"));
    vi.advanceTimersByTime(20);
    touch("focus");
  };
  expect(comesBack(toTab)).toBe(1);

  // Each pause is 40 s, below the minute, though together they are longer.
  const worksOn = () => {
    for (const kind of ["keydown", "wheel", "pointermove", "pointerdown"]) {
      vi.advanceTimersByTime(40_000);
      touch(kind);
    }
  };
  expect(comesBack(worksOn)).toBe(0);
  const leavesAlone = () => vi.advanceTimersByTime(3 * 86_400_000);
  expect(comesBack(leavesAlone)).toBe(0);
  // The first touch resets the time, so the second adds nothing.
  expect(comesBack(() => touch("pointerdown") && touch("keydown"))).toBe(1);

  const sleeps = () => {
    vi.setSystemTime(Date.now() + 3_600_000);
    vi.advanceTimersByTime(1000);
  };
  expect(comesBack(sleeps)).toBe(1);
  hidden.mockReturnValue(true);
  expect(comesBack(sleeps)).toBe(0);

  hidden.mockReturnValue(false);
  stop();
  expect(comesBack(toTab)).toBe(0);
});
