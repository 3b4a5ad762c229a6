/*
 * Drives the hook with a false clock and a false `document.hidden`, and counts the runs. The first
 * test is about hiding and showing the page, the second about a device clock that jumps while the
 * timers don't.
 */
import { afterEach, expect, test, vi } from "vitest";
import { render } from "vitest-browser-react";
import { useVisibleInterval } from "./use-visible-interval.ts";

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

function Screen({ run }: { run: () => void }) {
  useVisibleInterval(run, 30_000);
  return null;
}

/**
 * `Date` has to be false together with the timers, because each delay is worked out from
 * `Date.now()`. What isn't listed stays real.
 */
const stopTime = () =>
  vi.useFakeTimers({ toFake: ["Date", "setTimeout", "clearTimeout", "setInterval", "clearInterval"] });

test("it rests while the page is hidden, and catches up once", async () => {
  const hidden = vi.spyOn(document, "hidden", "get").mockReturnValue(false);
  const see = (isSeen: boolean) => {
    hidden.mockReturnValue(!isSeen);
    document.dispatchEvent(new Event("visibilitychange"));
    // An overdue run is set with a delay of 0, so it still needs this step of the clock to happen.
    vi.advanceTimersByTime(0);
  };
  stopTime();
  const [first, run] = [vi.fn(), vi.fn()];
  const screen = await render(<Screen run={first} />);
  // The new function takes over without a restart of the interval, so `first` is never called.
  await screen.rerender(<Screen run={run} />);
  vi.advanceTimersByTime(60_000);
  expect(run).toHaveBeenCalledTimes(2);

  // 20 of 30 seconds have passed. Hiding and showing keeps the due time, so the third run comes 10
  // seconds later and not 30.
  vi.advanceTimersByTime(20_000);
  see(false);
  see(true);
  expect(run).toHaveBeenCalledTimes(2);
  vi.advanceTimersByTime(10_000);
  expect(run).toHaveBeenCalledTimes(3);

  // Ten intervals pass while hidden, but there is one due time and so one run.
  see(false);
  vi.advanceTimersByTime(300_000);
  expect(run).toHaveBeenCalledTimes(3);
  see(true);
  expect(run).toHaveBeenCalledTimes(4);
  await screen.unmount();
  vi.advanceTimersByTime(60_000);
  expect(run).toHaveBeenCalledTimes(4);
  expect(first).not.toHaveBeenCalled();
});

test("after the device has slept, what was due follows at once, and a clock that is set back delays nothing", async () => {
  stopTime();
  const run = vi.fn();
  await render(<Screen run={run} />);
  // Timers stand still while the device sleeps, and the page stays in view.
  vi.setSystemTime(Date.now() + 8 * 3_600_000);
  // The timer itself still has about 30 seconds to go, so a run within 2 seconds has to come from
  // `onWake`, which calls `wait` and finds the due time long past.
  vi.advanceTimersByTime(2000);
  expect(run).toHaveBeenCalledTimes(1);

  // The due time now lies two hours ahead, and `wait` cuts it to one interval from the new time.
  // 32 seconds hold that interval and a little more.
  vi.setSystemTime(Date.now() - 2 * 3_600_000);
  vi.advanceTimersByTime(32_000);
  expect(run).toHaveBeenCalledTimes(2);
});
