// Somebody who forgot the password gets back in.
import type { Page } from "@playwright/test";
import { serveCaptcha } from "../doubles/captcha.ts";
import { JOURNEY_BUILD } from "./build-settings.ts";
import { emailOf, enterPassword, expect, PASSWORD, test } from "./clinic.ts";
import { choosePassword } from "./mailed-link.ts";

const link = (page: Page) => page.locator("[data-lo-forgot]");
const email = (page: Page) => page.locator("[data-lo-forgot-email]");

test("the mail's link leads to a new password, which signs the person in", async ({ page, clinic }) => {
  clinic.platform.settings.insistOnCaptcha = true;
  // The double has to be in place before the page loads, or the page would ask for the real
  // script.
  await serveCaptcha(page, String(JOURNEY_BUILD.VITE_CAPTCHA_SCRIPT));
  await page.goto("/login");
  await link(page).click();
  await email(page).fill(emailOf("reception"));
  // Enter is pressed before the captcha has an answer, so the panel says that it is blocked and
  // the mail has to be requested again below.
  await page.keyboard.press("Enter");
  await expect(page.locator("[data-lo-forgot-blocked]")).toBeVisible();
  // The report needs a widget to go to. Because of the optional chaining, a report made before the
  // double exists would do nothing and raise no error.
  await page.waitForFunction(() => window.captchaDouble?.widgets.size === 1);
  await page.evaluate(() => window.captchaDouble?.report({ token: "a person" }));
  await page.getByRole("button", { name: "إرسال رابط إعادة التعيين" }).click();
  await expect(page.locator("[data-lo-forgot-sent]")).toBeVisible();

  await choosePassword(page, clinic, "Harbour 34");
  // The old password is tried first, while the login form is still there, and must be refused.
  await enterPassword(page, emailOf("reception"), PASSWORD);
  await expect(page.getByRole("alert")).toBeVisible();
  await enterPassword(page, emailOf("reception"), "Harbour 34");
  await expect(page).toHaveURL(`${clinic.url}/app/reservations`);
});

test("the next mail can be sent after a minute, also when the panel was closed meanwhile", async ({
  page,
  clinic,
}) => {
  await page.goto("/login");
  await link(page).click();
  await expect(email(page)).toBeVisible();
  await page.clock.install();
  // From here the page's time stands still and moves only through runFor, so the minute is
  // measured exactly and the test doesn't wait for it.
  await page.clock.pauseAt(Date.now() + 60_000);
  await email(page).fill(emailOf("dentist"));
  await page.keyboard.press("Enter");
  const resend = page.getByRole("button", { name: "إعادة الإرسال" });
  await expect(resend).toBeDisabled();
  await page.locator("[data-lo-forgot-close]").click();
  // Half of the minute passes with the panel closed and half with it open again. The button is
  // still disabled after 30 seconds and works after 30 + 30 = 60, so closing neither ends nor
  // restarts the wait.
  await page.clock.runFor(30_000);

  await link(page).click();
  await email(page).fill(emailOf("dentist"));
  const send = page.getByRole("button", { name: "إرسال رابط إعادة التعيين" });
  await expect(send).toBeDisabled();
  await page.clock.runFor(30_000);
  await send.click();
  await expect(resend).toBeDisabled();
  // One request came from Enter and one from the click after the minute. The disabled buttons in
  // between sent none.
  expect(await clinic.requests("/api/auth/reset-request")).toHaveLength(2);
});

test("when the panel can't be fetched, the page says so and can try again", async ({ page, clinic }) => {
  await page.goto("/login");
  // The star stands for the part of the file name that changes with the build.
  const path = "/assets/PasswordReset-*";
  await clinic.rule({ path, drop: "before" });
  await link(page).click();
  const again = page.getByRole("button", { name: "إعادة المحاولة" });
  await expect(again).toBeVisible();
  // The rule has to end before the button is pressed, or the second fetch would fail like the
  // first.
  await clinic.rule({ path, times: 0 });
  await again.click();
  await expect(email(page)).toBeFocused();
});
