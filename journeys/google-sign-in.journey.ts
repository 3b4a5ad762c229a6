// Signing in with Google: in a browser, and in the desktop app, which opens a browser outside and gets the answer back.
import type { Browser, Page } from "@playwright/test";
import { startDesktop } from "../doubles/desktop-host.ts";
import { emailOf, expect, type Person, test } from "./clinic.ts";

const google = (page: Page) => page.locator("[data-google-signin]");
const choose = (page: Page, person: Person) => page.getByRole("button", { name: emailOf(person) }).click();

const refusedPage = "/app/reservations?from=mail";
const fromRefusedPage = `/login?next=${encodeURIComponent(refusedPage)}`;

for (const { opens, leadsTo } of [
  { opens: fromRefusedPage, leadsTo: refusedPage },
  { opens: "/login", leadsTo: "/app/reservations" },
  { opens: "/login?next=/studio", leadsTo: "/studio" },
]) {
  test(`a Google sign-in at ${opens} leads to ${leadsTo}`, async ({ page, clinic }) => {
    await page.goto(opens);
    await google(page).click();
    await choose(page, "reception");
    await expect(page).toHaveURL(clinic.url + leadsTo);
  });
}

test("after turning back at Google, the person can try again", async ({ page, clinic }) => {
  await page.goto("/login");
  await google(page).click();
  await expect(page.getByRole("button", { name: emailOf("dentist") })).toBeVisible();
  await page.goBack();
  await expect(google(page)).toBeEnabled();
  await google(page).click();
  await choose(page, "dentist");
  await expect(page).toHaveURL(`${clinic.url}/app`);
});

/** Presses the button in the desktop app; answers the address that the outside browser would open. */
async function pressInDesktop(page: Page): Promise<string> {
  const leaving = page.waitForRequest(/\/hosted-auth\/authorize/);
  await google(page).click();
  return (await leaving).url();
}

/** Chooses the account in the outside browser; answers the address that leads back into the app. */
async function chooseOutside(browser: Browser, provider: string, person: Person): Promise<string> {
  const outside = await browser.newPage();
  await outside.goto(provider);
  const answer = outside.waitForResponse((response) => response.request().method() === "POST");
  await choose(outside, person);
  const address = (await answer).headers().location ?? "";
  await outside.close();
  return address;
}

test("the desktop app says that a sign-in was abandoned, and the next one works", async ({
  page,
  browser,
  clinic,
}, { outputDir }) => {
  await startDesktop(page, outputDir);
  // This answer keeps the page where it is, as in the desktop app.
  await page.route(/\/hosted-auth\/authorize/, (route) => route.fulfill({ status: 204 }));
  await page.goto(fromRefusedPage);
  await expect(google(page)).toBeEnabled();

  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  await pressInDesktop(page);
  await expect(google(page)).toBeDisabled();
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await page.clock.runFor(2400);
  await expect(google(page)).toBeDisabled();
  await page.clock.runFor(100);
  await expect(page.locator("[data-google-error]")).toBeVisible();
  await expect(google(page)).toBeEnabled();
  await page.clock.resume();

  const address = await chooseOutside(browser, await pressInDesktop(page), "reception");
  expect(address).toMatch(/^example\.tavrin\.clinic:\/\/auth\/callback\?code=/);
  await page.evaluate((opened) => {
    window.dispatchEvent(new Event("focus"));
    window.__tavrinDesktopDeepLink?.(opened);
    window.__tavrinDesktopDeepLink?.(opened);
  }, address);
  await expect(page).toHaveURL(clinic.url + refusedPage);
  expect(await clinic.requests("/hosted-auth/exchange")).toMatchObject([{ status: 200 }]);
});
