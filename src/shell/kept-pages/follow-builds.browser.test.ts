/*
 * Starts followBuilds for the staff once and lets the tests question that one running copy. What
 * it knows of the newest build and when it was last answered carries over, so the tests rely on
 * their order. Mocks play the clinic and the device's kept pages; the handler given to
 * setKeepNewPages is caught and called directly.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { setKeepNewPages } from "../boot/reload-for-update.ts";
import { buildMark } from "./build.ts";
import { followBuilds } from "./follow-builds.ts";
import { keepPages, keptBuilds } from "./keep-pages.ts";

vi.mock(import("./keep-pages.ts"), () => ({
  canKeepPages: () => true,
  keepPages: vi.fn(),
  keptBuilds: vi.fn(),
}));
vi.mock(import("../boot/reload-for-update.ts"), async (original) => ({
  ...(await original()),
  setKeepNewPages: vi.fn(),
}));

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const OWN = "/assets/build-1.json";
const NEXT = "/assets/build-2.json";
const NEWEST = "/assets/build-3.json";

let keepNewPages: () => Promise<boolean>;
let askedAtStart: number;

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ["Date", "setTimeout"] });
  document.documentElement.lang = "en";
  // followBuilds returns at once when the page names no build, so the mark has to be there first.
  document.head.insertAdjacentHTML("beforeend", buildMark(OWN));
  // With its own build first in the kept list, only the kind of navigation set below gives a
  // reason to ask.
  vi.mocked(keptBuilds).mockResolvedValue([OWN]);
  vi.mocked(keepPages).mockResolvedValue(OWN);
  const opened = { type: "back_forward" } as PerformanceNavigationTiming;
  vi.spyOn(performance, "getEntriesByType").mockReturnValue([opened]);
  await followBuilds("staff");
  askedAtStart = vi.mocked(keepPages).mock.calls.length;
  [[keepNewPages]] = vi.mocked(setKeepNewPages).mock.calls as [[typeof keepNewPages]];
});
afterAll(() => vi.useRealTimers());

test("a page that the browser opened from its own cache, as it does for Back, asks whether there is an update", () => {
  expect(askedAtStart).toBe(1);
});

test.each([
  ["has no newer pages", OWN, [OWN], false],
  ["has newer ones, but the device had no room for any", NEXT, [], false],
  ["has newer ones, but the device had only room for old ones", NEXT, [OWN], false],
  ["has newer ones, which the device has kept", NEXT, [NEXT, OWN], true],
  ["has newer ones, and another tab has kept the ones after them", NEXT, [NEWEST, NEXT], true],
])(
  "a reload needs no answer only if it opens newer pages: the clinic %s",
  async (_what, newest, kept, expected) => {
    // Only the first two rows get as far as this answer: once the second has made NEXT the newest
    // known build, the handler looks only at what is kept.
    vi.mocked(keepPages).mockResolvedValue(newest);
    vi.mocked(keptBuilds).mockResolvedValue(kept);
    expect(await keepNewPages()).toBe(expected);
  },
);

test("whoever comes back to a page that has been open for a day hears of an update, and no sooner", async () => {
  const comeBackAfter = (hours: number) => {
    vi.setSystemTime(Date.now() + hours * HOUR_MS);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  vi.mocked(keepPages).mockReset().mockRejectedValueOnce(new TypeError("no answer")).mockResolvedValue(NEXT);
  // 23 hours after the last answer is too soon; 2 more make 25, and asking begins. It fails, and
  // the two later visits find it waiting for its next try.
  comeBackAfter(23);
  expect(keepPages).not.toHaveBeenCalled();
  // However often that is, the clinic is asked once a minute.
  for (const hours of [2, 1, 1]) comeBackAfter(hours);
  expect(keepPages).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(MINUTE_MS);
  expect(keepPages).toHaveBeenCalledTimes(2);
  await expect.element(page.getByRole("status")).toMatchTextContent("An update is available");
  await page.getByRole("button", { name: "Dismiss" }).click();
  await expect.element(page.getByRole("status")).not.toBeInTheDocument();
});

test("when a patient signs in after the staff, without a new page, the portal is kept too, and never passes for the staff's", async () => {
  vi.mocked(keepPages).mockClear();
  for (const app of ["portal", "staff", "portal"] as const) await followBuilds(app);
  expect(vi.mocked(keepPages).mock.calls).toEqual([["portal"]]);

  // Back on the staff's page.
  const [keepNewStaffPages] = vi.mocked(setKeepNewPages).mock.lastCall as [typeof keepNewPages];
  // The handler caught here was made for the portal and knows of NEXT. Looking up its own app
  // rather than the one on show would find NEXT kept and answer true.
  vi.mocked(keptBuilds).mockImplementation(async (app) => (app === "portal" ? [NEXT] : [OWN]));
  expect(await keepNewStaffPages()).toBe(false);
});
