/*
 * Draws the notice within the staff fixture, moves a faked clock, and compares the text found
 * under its data attribute with what is expected. The sync status lives in a module that the tests
 * share, so what one of them sets has to be undone before the next.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { pulseQueued, setStoreBlocked } from "../../data/offline/sync-status.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { OfflineHonestyNotice } from "./OfflineHonestyNotice.tsx";

// Only these two are faked; intervals, dates and animation frames keep running on real time.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => {
  vi.useRealTimers();
  setStoreBlocked(null);
});

async function open() {
  const { container, show } = await renderStaff(<OfflineHonestyNotice />);
  /** What it says once the time has gone by and something happens. */
  return async (ms: number, happens = () => {}) => {
    // Time passes first, then the event happens, then the text is read. So after(4000,
    // pulseQueued) pulses at 4000, and the two calls after it read at 9999 and 10000.
    await vi.advanceTimersByTimeAsync(ms);
    happens();
    await show(<OfflineHonestyNotice />);
    return container.querySelector("[data-offline-honesty]")?.textContent ?? "";
  };
}

test("a write that waits is announced until 6 seconds after the last one", async () => {
  pulseQueued(); // by another screen, before
  const after = await open();
  expect(await after(0)).toBe("");
  expect(await after(0, pulseQueued)).toContain("Waiting to sync");
  expect(await after(4000, pulseQueued)).toContain("Waiting to sync");
  expect(await after(5999)).toContain("Waiting to sync");
  expect(await after(1)).toBe("");
});

test("says why nothing can be kept on the device, as long as that is so", async () => {
  const after = await open();
  expect(await after(0, () => setStoreBlocked("refused"))).toContain(
    "This browser is blocking local storage",
  );
  expect(await after(60_000, () => setStoreBlocked("timeout"))).toContain("did not answer in time");
  expect(await after(0, () => setStoreBlocked(null))).toBe("");
});
