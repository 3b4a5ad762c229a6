// The owner changes the e-mail with which they sign in, and lets a colleague have a new password.
import type { Page } from "@playwright/test";
import { emailOf, enterPassword, expect, nameOf, PASSWORD, signIn, signOut, test } from "./clinic.ts";
import { openSettings } from "./settings.ts";

const NEW = "sarmad@clinic.example";

/**
 * Sends the new address together with the current password, and returns without waiting for the
 * outcome. Each caller checks that itself, as one of them expects the save to fail.
 */
async function changeEmail(page: Page): Promise<void> {
  await page.locator("[data-seat-own-email-open]").click();
  await page.locator("[data-seat-own-email-input]").fill(NEW);
  await page.locator("[data-seat-own-email-password]").fill(PASSWORD);
  await page.keyboard.press("Enter");
}

/** Only `next` leads to the app, and what worked before is refused. An e-mail comes with its password. */
async function expectNewSignIn(page: Page, before: [string, string], next: [string, string]): Promise<void> {
  // Signing out ends with a navigation of its own. Opening the login page before that has arrived
  // could be interrupted by it.
  await signOut(page);
  await page.waitForURL("**/go");
  await page.goto("/login");
  // The old pair goes first, because a successful sign-in leaves the login page and there would be
  // no form left to try it in.
  await enterPassword(page, ...before);
  await expect(page.getByRole("alert")).toBeVisible();
  await enterPassword(page, ...next);
  await expect(page).toHaveURL(/\/app$/);
}

test("the owner signs in with a new e-mail, and no longer with the old one", async ({ page }) => {
  await signIn(page, "owner");
  await openSettings(page, "team");
  await changeEmail(page);
  await expect(page.getByText(`لم يعد بإمكانك الدخول بـ ${emailOf("owner")}`)).toBeVisible();
  await expect(page.locator("[data-seat-own-email-current]")).toHaveText(NEW);
  await expect(page.locator("[data-seat-own-email-locked]")).toBeVisible();
  await expectNewSignIn(page, [emailOf("owner"), PASSWORD], [NEW, PASSWORD]);
});

test("a change whose answer got lost shows as what it is", async ({ page, clinic }) => {
  await signIn(page, "owner");
  await openSettings(page, "team");
  const change = { method: "PATCH", path: "/api/staff/staff/*" };
  // Dropped before it arrives, the change never reaches the clinic, so the page must go on showing
  // the old address.
  await clinic.rule({ ...change, drop: "before" });
  await changeEmail(page);
  await expect(page.getByText("لم يتأكّد الحفظ")).toBeVisible();
  await expect(page.locator("[data-seat-own-email-current]")).toHaveText(emailOf("owner"));

  // Zero times switches the first rule off. Otherwise the second attempt would be lost on its way
  // as well.
  await clinic.rule({ ...change, times: 0 });
  // This time the clinic saves the change and only the answer is lost. The page must find out that
  // the new address holds.
  await clinic.rule({ ...change, drop: "after", times: 1 });
  // The form has stayed open with what was typed, so saving again takes one click and no second
  // filling.
  await page.locator("[data-seat-own-email-save]").click();
  await expect(page.locator("[data-seat-own-email-current]")).toHaveText(NEW);
  await expect(page.locator("[data-seat-own-email-input]")).toBeHidden();
});

test("a colleague signs in with the new password that the owner has approved", async ({ page, clinic }) => {
  // The colleague's request is made directly at the API, since this journey is about the owner's
  // side of it.
  await clinic.ask("dentist", "POST", "/password-requests", { newPassword: "Harbour 34" });
  await signIn(page, "owner");
  await openSettings(page, "team");
  const row = page.locator("[data-seat-request-row]", { hasText: nameOf("dentist") });
  // The first answer gets lost.
  await clinic.rule({ method: "POST", path: "/api/staff/password-requests/*", drop: "after", times: 1 });
  await row.locator("[data-seat-request-approve]").click();
  await expect(page.getByText("تمت الموافقة على الطلب")).toBeVisible();
  // The row goes although the answer to the approval was dropped, so the owner isn't left to
  // approve the same request twice.
  await expect(row).toBeHidden();
  const email = emailOf("dentist");
  // The e-mail is the same in both pairs, and only the password tells them apart.
  await expectNewSignIn(page, [email, PASSWORD], [email, "Harbour 34"]);
});
