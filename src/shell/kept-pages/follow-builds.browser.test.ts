import { afterEach, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { buildMark } from "./build.ts";
import { followBuilds } from "./follow-builds.ts";

const HOUR_MS = 60 * 60 * 1000;

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test("whoever comes back to a page that has been open for a day hears of an update, and no sooner", async () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  document.documentElement.lang = "en";
  document.head.insertAdjacentHTML("beforeend", buildMark("/assets/build-1.json"));
  const clinic = vi.fn(async () => new Response(buildMark("/assets/build-2.json")));
  vi.stubGlobal("fetch", clinic);
  followBuilds("staff");
  const comeBackAfter = (hours: number) => {
    vi.setSystemTime(Date.now() + hours * HOUR_MS);
    document.dispatchEvent(new Event("visibilitychange"));
  };
  comeBackAfter(23);
  expect(clinic).not.toHaveBeenCalled();
  comeBackAfter(2);
  await expect.element(page.getByRole("status")).toMatchTextContent("An update is available");
  await page.getByRole("button", { name: "Dismiss" }).click();
  await expect.element(page.getByRole("status")).not.toBeInTheDocument();
});
