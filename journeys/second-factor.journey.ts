/*
 * Switches the owner's second factor on, signs in with it and switches it off again, with the test
 * in the place of the authenticator app. The key is read from the page once, during the setup, and
 * all later codes are computed from it. Page and codes depend on the clinic's clock, which moves
 * forward with each new code, so the order of the steps matters.
 */
import type { Locator, Page } from "@playwright/test";
import { codeOfStep, stepAt } from "../platform/hosted-auth/totp.ts";
import { type Clinic, emailOf, enterPassword, expect, signIn, signOut, test } from "./clinic.ts";
import { openSettings } from "./settings.ts";

const role = (page: Page, name: string): Locator => page.locator(`[data-role="two-factor-${name}"]`);

/** What the app on the owner's phone shows. Each code works once, so this waits for the next one. */
function nextCode({ platform: { clock } }: Clinic, key: string): string {
  // One TOTP step lasts 30 seconds, so this moves exactly one step on: from 95 s in step 3 to 125
  // s in step 4.
  clock.advance(30_000);
  return codeOfStep(key, stepAt(clock.now()));
}

test("the owner turns the second factor on, signs in with it, and turns it off again", async ({
  page,
  clinic,
}) => {
  await signIn(page, "owner");
  await openSettings(page, "team");
  await expect(role(page, "status")).toHaveText("غير مفعّلة");
  await role(page, "enable").click();
  const picture = role(page, "qr");
  // An image has a natural width of 0 until it has loaded, so this proves that the picture can
  // really be seen.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
  const key = (await role(page, "secret").textContent()) ?? "";
  await role(page, "code").fill(nextCode(clinic, key));
  await page.keyboard.press("Enter");
  await expect(role(page, "status")).toHaveText("مفعّلة");

  await signOut(page);
  await page.goto("/login");
  await enterPassword(page, emailOf("owner"));
  await page.getByLabel("رمز التحقق").fill(nextCode(clinic, key));
  await page.keyboard.press("Enter");
  await expect(page).toHaveURL(/\/app$/);

  await openSettings(page, "team");
  await role(page, "disable").click();
  const code = role(page, "disable-code");
  await expect(code).toBeFocused();
  // The right code is computed before the wrong one is tried, and used afterwards. The wrong one
  // is 000000, or 000001 if 000000 happens to be right. A refused try must not use up the right
  // code.
  const right = nextCode(clinic, key);
  await code.fill(right === "000000" ? "000001" : "000000");
  await page.keyboard.press("Enter");
  await expect(page.getByText("الرمز غير صحيح.")).toBeVisible();
  await expect(code).toHaveValue("");
  await expect(role(page, "status")).toHaveText("مفعّلة");
  // Authenticator apps show the code with a gap, and an Arabic keyboard types its own digits.
  const arabic = right.replace(/\d/g, (digit) => "٠١٢٣٤٥٦٧٨٩".charAt(Number(digit)));
  // For example, 123456 is typed as ١٢٣ ٤٥٦.
  await code.fill(`${arabic.slice(0, 3)} ${arabic.slice(3)}`);
  await page.keyboard.press("Enter");
  await expect(role(page, "status")).toHaveText("غير مفعّلة");

  await signOut(page);
  await signIn(page, "owner");
});
