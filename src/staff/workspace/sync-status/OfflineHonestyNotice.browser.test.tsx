/*
 * Checks when the notice comes and goes, by changing the sync status that the whole page shares
 * and moving a fake clock. `open` mounts the notice and answers a function that makes one step and
 * returns the text, so each test reads as a sequence of moments.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { pulseQueued, setStoreBlocked } from "../../../data/offline/sync-status.ts";
import type { Lang } from "../../../shell/boot/language.ts";
import { renderStaff } from "../staff-fixture.tsx";
import { OfflineHonestyNotice } from "./OfflineHonestyNotice.tsx";

// Only these two are faked, so whatever else the page uses to measure time runs on as usual.
beforeEach(() => void vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] }));
afterEach(() => {
  vi.useRealTimers();
  // This outlives the rendered notice and would reach the next test.
  setStoreBlocked(null);
});

async function open(lang: Lang = "en") {
  const { container, show } = await renderStaff(<OfflineHonestyNotice />, { lang });
  /** Lets time pass and something happen, and returns what the notice says then. */
  return async (ms: number, happens = () => {}) => {
    await vi.advanceTimersByTimeAsync(ms);
    happens();
    await show(<OfflineHonestyNotice />);
    return container.querySelector("[data-offline-honesty]")?.textContent ?? "";
  };
}

test.each<[Lang, string]>([
  ["en", "Waiting to sync"],
  ["ar", "في انتظار المزامنة"],
])(
  "in %s a waiting write is announced until 6 seconds after the last one was queued",
  async (lang, waiting) => {
    pulseQueued(); // before the notice is there
    const after = await open(lang);
    expect(await after(0)).toBe("");
    expect(await after(0, pulseQueued)).toContain(waiting);
    // The second write restarts the wait: queued at 0 and at 4000, the notice holds at 9999 and is
    // gone at 10000.
    expect(await after(4000, pulseQueued)).toContain(waiting);
    expect(await after(5999)).toContain(waiting);
    expect(await after(1)).toBe("");
  },
);

test("says why the device can't store anything, until it can", async () => {
  const after = await open();
  expect(await after(0, () => setStoreBlocked("refused"))).toContain(
    "This browser is blocking local storage",
  );
  expect(await after(60_000, () => setStoreBlocked("timeout"))).toContain("did not answer in time");
  expect(await after(0, () => setStoreBlocked(null))).toBe("");
});
