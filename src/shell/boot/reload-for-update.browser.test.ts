/*
 * Runs `reloadForUpdate` on a fake clock against a clinic that answers before or after the wait
 * ends. No newer pages are kept on the device, so the answer alone decides.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { reloadForUpdate } from "./reload-for-update.ts";
import { reloadPage } from "./reload-page.ts";

// A real reload would end the test's own page.
vi.mock(import("./reload-page.ts"), () => ({ reloadPage: vi.fn() }));

test.each([
  [2000, true],
  [4000, false],
])("when the clinic answers after %i ms, “Reload” loads the page anew: %s", async (ms, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  // Fake timers don't move the browser's own `AbortSignal.timeout`, so this one is built on
  // `setTimeout`.
  vi.spyOn(AbortSignal, "timeout").mockImplementation((limit) => {
    const late = new AbortController();
    setTimeout(() => late.abort(), limit);
    return late.signal;
  });
  vi.spyOn(globalThis, "fetch").mockImplementation(
    (_address, init) =>
      new Promise((resolve, reject) => {
        setTimeout(() => resolve(new Response()), ms);
        init?.signal?.addEventListener("abort", reject);
      }),
  );
  vi.mocked(reloadPage).mockClear();
  // Awaiting this before the clock moves would never end.
  const outcome = reloadForUpdate();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toBe(expected);
  expect(reloadPage).toHaveBeenCalledTimes(expected ? 1 : 0);
});
