// How patients come to their portal.
import { expect, type Page } from "@playwright/test";
import { demoPortalUsers } from "../platform/seed/portal.ts";

/** Waits until their visits are there. */
export async function signInPatient(page: Page, who: keyof typeof demoPortalUsers): Promise<void> {
  const { username, patient } = demoPortalUsers[who];
  await page.goto("/portal/login");
  await page.getByLabel("اسم المستخدم", { exact: true }).fill(username);
  await page.getByLabel("رقم الموبايل", { exact: true }).fill(patient.mobilePhone);
  await page.keyboard.press("Enter");
  await expect(page.locator("[data-portal-page=visits]")).toBeVisible();
}
