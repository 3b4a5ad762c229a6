// On a slow line every request counts: the app fetches its code ahead, and the browser must not fetch it once more when
// the code is needed.
import type { Page } from "@playwright/test";
import { putPatient, putVisit } from "../platform/records-fixture.ts";
import { expect, openAs, signIn, test } from "./clinic.ts";
import { openByLink } from "./records.ts";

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

test("whoever goes on to the bills isn't taken back to the chart that is still being read", async ({
  page,
  context,
  clinic,
}) => {
  const id = putPatient(clinic.platform, { fullName: "Noor Adel" });
  putVisit(clinic.platform, id);
  const [records, bills] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  await context.route("**/api/staff/patients/*/visits*", (route) =>
    records.promise.then(() => route.continue()),
  );
  await context.route("**/assets/finance*", (route) => bills.promise.then(() => route.continue()));
  await page.clock.install();
  await openAs(page, "dentist", `/app/profiles?id=${id}&section=notes`);
  await expect(page.locator("[data-role=empty-add-notes]")).toBeVisible();
  // After a moment the screen that is coming would take the chart's place.
  await page.clock.pauseAt(Date.now() + 60_000);
  await openByLink(page, "/app/finance");
  records.resolve();
  await expect(page.getByText("فاتورة واحدة")).toBeVisible();
  bills.resolve();
  await page.clock.resume();
  await expect(page).toHaveURL(/\/app\/finance$/);
  await expect(page.locator("[data-role=profile-root]")).toHaveCount(0);
});
