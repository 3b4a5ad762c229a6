// Patients look at what their clinic has shared: photos and reports.
import type { Page } from "@playwright/test";
import { demoFiles } from "../platform/seed/patient-files.ts";
import { findChromium } from "../scripts/chromium.ts";
import { expect, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";

test.use({ viewport: { width: 390, height: 780 }, launchOptions: { executablePath: findChromium() } });

const openPlan = (page: Page) => page.locator("[data-portal-nav-item=plan]").click();

test("a photo that got lost on a bad line comes by itself", async ({ page, clinic }) => {
  const path = `/api/portal/media/${demoFiles.saraNow.id}/file`;
  // With no number of times given, the rule goes on until it is changed. It is set before the
  // sign-in, so that the photo can't arrive early.
  await clinic.rule({ path, drop: "before" });
  await signInPatient(page, "sara");
  await openPlan(page);
  const photo = page.locator(`[data-gallery-item="${demoFiles.saraNow.id}"]`);
  await photo.scrollIntoViewIfNeeded();
  await expect(photo.locator("[data-authed-img-failed]")).toBeVisible();
  // Zero times lifts the rule. Nothing is pressed or reloaded after it, so the photo has to be
  // asked for again by the page.
  await clinic.rule({ path, times: 0 });
  // An img element can be there without a picture. Its natural width stays 0 until the image has
  // really been loaded.
  const width = () => photo.locator("img").evaluate((image: HTMLImageElement) => image.naturalWidth);
  await expect.poll(width).toBeGreaterThan(0);
  // The same photo is also drawn as a background elsewhere, which has no natural width to ask for.
  // The file's id in the style shows which photo it is.
  const now = page.getByRole("img", { name: "الآن", exact: true });
  await expect(now).toHaveCSS("background-image", new RegExp(demoFiles.saraNow.id));
});

test("a patient reads a report; once their session has ended, it leads to their own sign-in", async ({
  page,
}) => {
  await signInPatient(page, "ahmed");
  await openPlan(page);
  const open = page.locator(`[data-report-open="${demoFiles.ahmedEstimate.id}"]`);
  // The wait begins before the click, because a popup that opens in between would be missed.
  const opened = page.waitForEvent("popup");
  await open.click();
  const tab = await opened;
  // The tab shows bytes that the portal has put into a blob, so the type checked next comes from
  // that blob and decides whether the browser displays a PDF.
  await expect(tab).toHaveURL(/^blob:/);
  expect(await tab.evaluate(() => document.contentType)).toBe("application/pdf");
  await tab.close();

  // The session goes while the plan stays on the screen, so the page learns of it at the next
  // press.
  await page.context().clearCookies();
  const waiting = page.waitForEvent("popup");
  await open.click();
  await expect(page).toHaveURL(/\/portal\/login$/);
  // The tab opened for the report must not stay behind empty. The sign-in belongs in the page that
  // the patient came from.
  await expect.poll(async () => (await waiting).isClosed()).toBe(true);
  await expect(page.getByText(demoFiles.ahmedEstimate.captionAr)).toHaveCount(0);
});
