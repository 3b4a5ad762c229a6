/*
 * Counts how often the browser is asked to keep the site's data, with its storage methods replaced
 * by spies, and checks that `keepData` settles quietly when storage fails or is absent.
 */
import { afterEach, expect, test, vi } from "vitest";
import { keepData, keepDataAtStart } from "./keep-data.ts";

const FIREFOX = "Mozilla/5.0 (X11; Linux x86_64; rv:153.0) Gecko/20100101 Firefox/153.0";

afterEach(() => vi.restoreAllMocks());

// The first two rows use the running browser's own user agent, so it must contain "AppleWebKit/"
// for the first to count 1.
test.each([
  ["decides by itself", navigator.userAgent, false, 1],
  ["keeps the data already", navigator.userAgent, true, 0],
  ["would ask people", FIREFOX, false, 0],
])("at the start, how often a browser is asked that %s", async (_what, userAgent, isKept, times) => {
  vi.spyOn(navigator, "userAgent", "get").mockReturnValue(userAgent);
  vi.spyOn(navigator.storage, "persisted").mockResolvedValue(isKept);
  const keep = vi.spyOn(navigator.storage, "persist").mockResolvedValue(true);
  keepDataAtStart();
  // `keepDataAtStart` gives no promise to wait for. One timer turn lets `keepData` get past
  // `persisted()` before the calls are counted.
  await new Promise((done) => setTimeout(done));
  expect(keep).toHaveBeenCalledTimes(times);
});

test("a browser that can't be asked, or fails, is no failure of the page", async () => {
  vi.spyOn(navigator.storage, "persisted").mockRejectedValue(new TypeError("storage is blocked"));
  await keepData();
  // Here reading `persisted` of undefined throws, where above a promise was rejected. Both must
  // end in the same catch.
  vi.spyOn(navigator, "storage", "get").mockReturnValue(undefined as unknown as StorageManager);
  await keepData();
});
