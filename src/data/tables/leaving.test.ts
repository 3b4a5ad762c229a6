/*
 * Runs the sign-out window on a fake clock. The module remembers its start between tests, so the
 * first must run before any sign-out.
 */
import { afterEach, expect, test, vi } from "vitest";
import { beginLeaving, isLeaving } from "./leaving.ts";

afterEach(() => vi.useRealTimers());

test("the window is open for 20 seconds after the latest sign-out began", () => {
  vi.useFakeTimers({ now: Date.UTC(2025, 2, 9) });
  expect(isLeaving()).toBe(false);

  beginLeaving();
  expect(isLeaving()).toBe(true);
  vi.advanceTimersByTime(15_000);
  beginLeaving();
  // The second sign-out began at 15 s, so the window closes at 35 s.
  vi.advanceTimersByTime(19_999);
  expect(isLeaving()).toBe(true);
  vi.advanceTimersByTime(1);
  expect(isLeaving()).toBe(false);
});

test("the window doesn't stay open when the device's clock is set back", () => {
  vi.useFakeTimers({ now: Date.UTC(2025, 2, 12) });
  beginLeaving();
  vi.setSystemTime(Date.UTC(2025, 2, 10));
  expect(isLeaving()).toBe(false);
});
