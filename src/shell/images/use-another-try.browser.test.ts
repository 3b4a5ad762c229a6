/*
 * Plays a lost connection and then a long run of failures on fake timers, so that ten minutes pass
 * at once.
 */
import { afterEach, expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useAnotherTry } from "./use-another-try.ts";

afterEach(() => void vi.useRealTimers());

test("what failed is tried again when the network is back, and on a bad line after ever longer waits", async () => {
  vi.useFakeTimers();
  const tryAgain = vi.fn();
  const { rerender } = await renderHook((props) => useAnotherTry(props?.hasFailed === true, tryAgain), {
    initialProps: { hasFailed: true },
  });
  dispatchEvent(new Event("offline"));
  dispatchEvent(new Event("online"));
  vi.advanceTimersByTime(1_000);
  expect(tryAgain).toHaveBeenCalledTimes(1);

  // The waits double from 4 to 256 seconds and add up to 508, so seven timed tries fit in.
  for (let seconds = 0; seconds < 600; seconds++) {
    const before = tryAgain.mock.calls.length;
    vi.advanceTimersByTime(1_000);
    if (tryAgain.mock.calls.length === before) continue;
    // The effect depends on hasFailed alone, so only a change to false and back starts the next
    // wait.
    await rerender({ hasFailed: false });
    await rerender({ hasFailed: true });
  }
  expect(tryAgain.mock.calls.length).toBeGreaterThan(4);
  expect(tryAgain.mock.calls.length).toBeLessThan(12);

  await rerender({ hasFailed: false });
  tryAgain.mockClear();
  vi.advanceTimersByTime(10_000_000);
  expect(tryAgain).not.toHaveBeenCalled();
});
