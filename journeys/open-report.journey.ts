// Staff read the reports in a patient's file.
import { demoFiles } from "../platform/seed/patient-files.ts";
import { findChromium } from "../scripts/chromium.ts";
import { expect, signIn, test } from "./clinic.ts";

test.use({ launchOptions: { executablePath: findChromium() } });

const report = demoFiles.ahmedEstimate;

// The pages may come from the same origin as the API or from a different one, and the report must
// open either way.
for (const where of ["the API's own", "another"]) {
  test(`a report opens in a tab, on pages from ${where} origin`, async ({ page, clinic, remotePages }) => {
    const origin = where === "another" ? remotePages : clinic.url;
    await signIn(page, "dentist", origin);
    await page.goto(`${origin}/app/profiles?id=${report.patientId}`);
    await page.getByRole("button", { name: "ألبوم الوسائط" }).click();
    // Listens before the click, because the tab may open faster than the next line runs.
    const opened = page.waitForEvent("popup");
    await page.locator(`[data-report-open="${report.id}"]`).click();
    const tab = await opened;
    // A blob address carries the origin of the page that made it, so this differs between the two
    // runs.
    await expect(tab).toHaveURL(new RegExp(`^blob:${origin}/`));
    // With no opener, the tab has no way back to the staff page through its window.
    expect(await tab.evaluate(() => [window.opener, document.contentType])).toEqual([
      null,
      "application/pdf",
    ]);
  });
}
