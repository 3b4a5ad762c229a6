import { PAGES } from "../src/pages/table.ts";
import { KIT_PATH } from "../src/shell/routes/routes.ts";
import { expect, openAs, test } from "./clinic.ts";

const paths = [...PAGES.map(({ path }) => path), KIT_PATH, "/render-failed", "/terms", "/nowhere"];

test("every page has a policy and keeps it", async ({ page }) => {
  await openAs(page, "owner", "/app");
  for (const path of paths) {
    // Every journey fails when the browser reports a violation.
    const headers = (await page.goto(path))?.headers() ?? {};
    const framedBy = path === KIT_PATH ? "'self'" : "'none'";
    expect(headers["content-security-policy"], path).toContain(`frame-ancestors ${framedBy}`);
    expect(headers, path).toMatchObject({
      "x-content-type-options": "nosniff",
      "referrer-policy": "same-origin",
    });
  }
  // The kit shows its pieces in frames, which its policy must allow.
  await page.goto(KIT_PATH);
  await expect(page.frameLocator("iframe").first().locator("main")).toBeVisible();
});
