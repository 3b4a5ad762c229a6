// How patients come to their portal, and who in the clinic has to do with them meanwhile.
import { type Browser, expect, type Page } from "@playwright/test";
import { demoPortalUsers } from "../platform/seed/portal.ts";
import { type Clinic, type Person, signIn } from "./clinic.ts";

/** Waits until their visits are there. */
export async function signInPatient(
  page: Page,
  who: keyof typeof demoPortalUsers,
  origin = "",
): Promise<void> {
  const { username, patient } = demoPortalUsers[who];
  await page.goto(`${origin}/portal/login`);
  await page.getByLabel("اسم المستخدم", { exact: true }).fill(username);
  await page.getByLabel("رقم الموبايل", { exact: true }).fill(patient.mobilePhone);
  await page.keyboard.press("Enter");
  await expect(page.locator("[data-portal-page=visits]")).toBeVisible();
}

/** They look at their phone again. */
export const takeInHand = (page: Page) => page.evaluate(() => window.dispatchEvent(new Event("focus")));

/** A colleague of the clinic, at a computer there. */
export async function staffPage(browser: Browser, { url }: Clinic, person: Person): Promise<Page> {
  const context = await browser.newContext({ baseURL: url, viewport: { width: 1280, height: 800 } });
  await context.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  const page = await context.newPage();
  await signIn(page, person);
  return page;
}
