/*
 * Switches the sync status by hand on a fake clock to see when, and how often, `onBackOnline`
 * calls its listener.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { onBackOnline } from "./back-online.ts";
import { markReachable, markUnreachable } from "./sync-status.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const run = vi.fn();

test("a listener is called when the server stays back, and only now and then while one request always fails", () => {
  const end = onBackOnline(run);
  markUnreachable();
  markReachable();
  markUnreachable();
  vi.advanceTimersByTime(5_000);
  expect(run).not.toHaveBeenCalled();
  markReachable();
  vi.advanceTimersByTime(1_000);
  expect(run).toHaveBeenCalledOnce();

  for (let second = 0; second < 60; second++) {
    markUnreachable();
    markReachable();
    vi.advanceTimersByTime(1_000);
  }
  // Each new outage clears the timer, but `restsUntil` stays put, so the wait shrinks to its end:
  // about one call in 10 s.
  expect(run.mock.calls.length).toBeGreaterThan(1);
  expect(run.mock.calls.length).toBeLessThan(10);

  // Leaves a call pending, which `end` has to cancel.
  markUnreachable();
  markReachable();
  end();
  run.mockClear();
  vi.advanceTimersByTime(60_000);
  expect(run).not.toHaveBeenCalled();
});
