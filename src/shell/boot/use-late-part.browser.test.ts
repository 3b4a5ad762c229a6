/*
 * Takes `useLatePart` through failed loads, for parts that are needed at once and for parts that
 * can wait. Idle callbacks are faked along with the timeouts, so the clock moves only when `later`
 * looks, one second each time.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { renderHook } from "vitest-browser-react";
import { useLatePart } from "./use-late-part.ts";

// A busy browser is idle only after seconds.
beforeEach(() => {
  vi.useFakeTimers({
    toFake: ["setTimeout", "clearTimeout", "requestIdleCallback", "cancelIdleCallback"],
  });
});
afterEach(() => void vi.useRealTimers());

/** Looks after each further second. */
const later = <Value>(look: () => Value) =>
  expect.poll(async () => {
    // The async variant also lets promises settle between timers, which the chain from idle
    // callback to loaded part needs.
    await vi.advanceTimersByTimeAsync(1000);
    return look();
  });

test("a part loads by itself, and a failure is reported only when the part is needed", async () => {
  const load = vi.fn<() => Promise<string>>().mockRejectedValue(new TypeError("no network"));
  const onMissing = vi.fn();
  const { result, rerender } = await renderHook(
    (isNeeded = false) => useLatePart(load, isNeeded, onMissing),
    { initialProps: false },
  );
  await later(() => load.mock.calls.length).toBe(1);
  expect(onMissing).not.toHaveBeenCalled();

  // Being needed restarts the effect, which loads at once instead of waiting for an idle moment.
  await rerender(true);
  await expect.poll(() => onMissing.mock.calls.length).toBe(1);
  load.mockResolvedValue("drawer");
  // No retry is planned after a reported failure. This change starts the effect again, and with it
  // the next attempt.
  await rerender(false);
  await later(() => result.current).toBe("drawer");
  expect(onMissing).toHaveBeenCalledOnce();
});

test.each([
  ["/assets/drawer-1.js → 404", true],
  ["/assets/drawer-1.js → 503", false],
  ["Failed to fetch", false],
])("after %j the page has to be loaded anew: %s", async (message, isOldPage) => {
  const onMissing = vi.fn();
  await renderHook(() => useLatePart(() => Promise.reject(new Error(message)), true, onMissing));
  await expect.poll(() => onMissing.mock.calls).toEqual([[isOldPage]]);
});

test("a part that nobody has pressed for comes by itself once it can be loaded", async () => {
  // Only the first attempt fails. The second follows 10 seconds later, after about ten looks.
  const load = vi.fn(async () => "consent").mockRejectedValueOnce(new TypeError("no network"));
  const { result } = await renderHook(() => useLatePart(load, false, () => {}));
  await later(() => result.current).toBe("consent");
});
