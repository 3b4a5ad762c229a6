// The frame around the staff screens: what it offers to whom, and how people move between screens.
import type { Page } from "@playwright/test";
import { emailOf, enterPassword, expect, isIn, openAs, signIn, signOut, test } from "./clinic.ts";

// The `tap()` calls further down throw in a browser context without touch support.
test.use({ hasTouch: true });

const PHONE = { width: 390, height: 844 };

const navigation = (page: Page) => page.getByRole("navigation", { name: "القائمة الرئيسية" });
const back = (page: Page) => page.getByRole("button", { name: "رجوع", exact: true });
const title = (page: Page) => page.locator("[data-header-title]");
/**
 * Leaves out hidden entries and keeps the order of the document. It reads the labels at once,
 * without waiting, so a test that has just changed the role has to poll it.
 */
const offers = (page: Page) =>
  navigation(page).locator("[data-nav]:visible [data-nav-label]").allInnerTexts();

test("the owner can see the app as a receptionist, and the next person doesn't", async ({ page }) => {
  await openAs(page, "owner", "/app");
  await isIn(page, "owner");
  expect(await offers(page)).toContain("الفواتير");
  await navigation(page).getByRole("button", { name: "الفواتير" }).click();
  await page.getByRole("button", { name: "تبديل الدور" }).click();
  await expect(page).toHaveURL(/\/app\/reservations$/);
  // The tab's history is now home, invoices, bookings. The first step back stops at the invoices,
  // which stay open to the receptionist; the second reaches the home and has to end at the
  // bookings.
  await page.evaluate(() => history.back());
  await expect(page).toHaveURL(/\/app\/invoices$/);
  await page.evaluate(() => history.back()); // to the home, which a receptionist doesn't have
  await expect(page).toHaveURL(/\/app\/reservations$/);
  await expect(title(page)).toHaveText("الحجوزات");
  await expect(back(page)).toBeHidden();
  const asReceptionist = [
    "إضافة",
    "ملفات المرضى",
    "الحجوزات",
    "المالية",
    "العيادة والمخزون",
    "المحادثات",
    "الإعدادات",
  ];
  await expect.poll(() => offers(page)).toEqual(asReceptionist);
  await page.reload();
  await isIn(page, "owner");
  expect(await offers(page)).toEqual(asReceptionist);
  await expect(back(page)).toBeHidden();

  // another owner, in the same tab, without a sign-out that tidies up
  await page.context().clearCookies();
  // The tab's sessionStorage and history stay, so a role that the first owner left there would
  // show in the second one's navigation.
  await page.evaluate(() => localStorage.clear());
  await page.goto("/login");
  await enterPassword(page, emailOf("secondOwner"));
  await isIn(page, "secondOwner");
  await expect(page).toHaveURL(/\/app$/);
  expect(await offers(page)).toContain("الرئيسية");
});

test.describe("on a slow line", () => {
  // Requests that a service worker answers don't reach `page.route`, and the code would then
  // arrive without the delay.
  test.use({ serviceWorkers: "block" });
  test("whoever goes back to the home as a receptionist gets the bookings when their code has loaded", async ({
    page,
  }) => {
    const arrival = Promise.withResolvers<void>();
    // Set before the app opens, so that an early request for this code is held too. Each matching
    // request waits until `arrival` is resolved.
    await page.route(/\/reservations\.page-/, (route) => arrival.promise.then(() => route.continue()));
    await openAs(page, "owner", "/app");
    await isIn(page, "owner");
    await page.getByRole("button", { name: "تبديل الدور" }).click();
    await expect(page).toHaveURL(/\/app\/reservations$/);
    await page.evaluate(() => history.back());
    // The address expected is the same before the step back and at the end, so it can't show that
    // the step has happened. The history index can, and the code is let through only after that.
    await expect.poll(() => page.evaluate(() => window.navigation.currentEntry?.index)).toBeLessThan(2);
    arrival.resolve();
    await expect(page).toHaveURL(/\/app\/reservations$/);
    await expect(title(page)).toHaveText("الحجوزات");
  });
});

test("the back button leads through the screens opened since the navigation was last used", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", "/app");
  await isIn(page, "dentist");
  await expect(back(page)).toBeHidden();
  await page.evaluate(() => history.pushState(null, "", "/app/profiles?id=p7")); // as a link in a screen does
  await expect(title(page)).toHaveText("ملفات المرضى");
  // A reload empties the page's memory, so the button has to learn from something that outlives it
  // that the home lies behind this screen.
  await page.reload();
  await back(page).click();
  await expect(page).toHaveURL(`${clinic.url}/app`);
  await expect(back(page)).toBeHidden();
  await page.evaluate(() => history.forward());
  await back(page).click();
  await expect(page).toHaveURL(`${clinic.url}/app`);

  await page.goto("/app/profiles?id=p7");
  // The screen stays the same, but using the navigation drops the id from the address and starts
  // the trail anew, so the button goes.
  await navigation(page).getByRole("button", { name: "ملفات المرضى" }).click();
  await expect(page).toHaveURL(`${clinic.url}/app/profiles`);
  await expect(back(page)).toBeHidden();
  await navigation(page).getByRole("button", { name: "الحجوزات" }).click();
  await expect(title(page)).toHaveText("الحجوزات");
  await page.evaluate(() => history.back()); // or the phone's own button
  await expect(title(page)).toHaveText("ملفات المرضى");
  await expect(back(page)).toBeHidden();

  await page.goto("/app/settings");
  await expect(back(page)).toBeVisible();
  await page.route(/\/go\.page-/, () => {}); // whoever signs in next doesn't wait for the page after the sign-out
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  await signIn(page, "reception");
  await isIn(page, "reception");
  // The button was visible in the settings before the sign-out. One person's trail must not pass
  // to the next.
  await expect(back(page)).toBeHidden();
});

test("a phone never shows the desktop navigation, and a screen opens at its top", async ({ page }) => {
  await page.setViewportSize(PHONE);
  // Runs before the page's own scripts and then looks in each frame. The mark stays on the html
  // element, so navigation that shows for a single frame still fails the last check.
  await page.addInitScript(() => {
    const look = () => {
      if (document.querySelector("[data-nav=chats]")) document.documentElement.dataset.sawDesk = "";
      requestAnimationFrame(look);
    };
    look();
  });
  await openAs(page, "dentist", "/app");
  await expect(page.locator("[data-screen-section=greeting]")).toBeVisible();
  expect(await page.evaluate(() => document.documentElement.scrollHeight)).toBe(PHONE.height);
  const main = page.locator("[data-role=app-main]");
  // Far beyond the end, where the browser stops at the last position. Unless that is above 0, the
  // 0 expected after coming back would prove nothing.
  await main.evaluate((element) => void element.scrollTo(0, 1e6));
  expect(await main.evaluate((element) => element.scrollTop)).toBeGreaterThan(0);

  await navigation(page).getByRole("button", { name: "إضافة" }).tap();
  await expect(title(page)).toHaveText("إضافة مريض");
  await navigation(page).getByRole("button", { name: "الرئيسية" }).tap();
  await expect(page.locator("[data-screen-section=greeting]")).toBeInViewport();
  expect(await main.evaluate((element) => element.scrollTop)).toBe(0);
  await expect(page.locator("html")).not.toHaveAttribute("data-saw-desk");
});

test("a phone's keyboard, which makes the window low too, leaves header and screen in their places", async ({
  page,
}) => {
  await page.setViewportSize(PHONE);
  await openAs(page, "dentist", "/app");
  await expect(page.locator("[data-screen-section=greeting]")).toBeVisible();
  const main = page.locator("[data-role=app-main]");
  await main.evaluate((element) => element.scrollTo(0, 500));
  // The width stays 390 and the height falls from 844 to 320. A lower box can scroll further, so
  // position 500 stays reachable and has to be kept.
  await page.setViewportSize({ ...PHONE, height: 320 });
  await expect.poll(() => page.evaluate(() => innerHeight)).toBe(320);
  expect(await main.evaluate((element) => element.scrollTop)).toBe(500);
  await expect(page.locator("[data-role=app-header]")).toHaveCSS("position", "fixed");
});
