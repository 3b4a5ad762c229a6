// On a slow line every request counts: the app fetches its code ahead, and the browser must not fetch it once more when
// the code is needed.
import type { Page } from "@playwright/test";
import { expect, signIn, test } from "./clinic.ts";

/** The scripts, style sheets and fonts that came over the line more than once. */
const fetchedTwice = (page: Page) =>
  page.evaluate(() => {
    const files = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
    // Nothing is transferred for a file from the browser's cache.
    const fetched = files.filter(
      ({ transferSize, responseStatus }) => transferSize > 0 && responseStatus < 400,
    );
    const names = fetched
      .map(({ name }) => new URL(name).pathname)
      .filter((name) => name.startsWith("/assets/"));
    return { count: names.length, twice: names.filter((name, at) => names.indexOf(name) < at) };
  });

for (const where of ["with the API", "on an origin of their own"]) {
  test(`pages ${where} fetch each file once, also after one has failed to arrive`, async ({
    page,
    clinic,
    remotePages,
  }) => {
    await page.addInitScript(() => performance.setResourceTimingBufferSize(2000));
    await signIn(page, "dentist", where === "with the API" ? "" : remotePages);
    await clinic.rule({ path: "/assets/profiles*", status: 503, times: 1 });
    await page.locator("[data-nav=profiles]:visible").click();
    await expect(page.locator("[data-role=profiles-list]")).toBeVisible();
    const { count, twice } = await fetchedTwice(page);
    expect(count).toBeGreaterThan(20);
    expect(twice).toEqual([]);
  });
}
