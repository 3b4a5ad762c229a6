// Patients open their portal where there is no network, such as in a lift.
import type { Page } from "@playwright/test";
import { LIST } from "../src/shell/kept-pages/kept-pages.ts";
import { expect, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";
import { nextBuild, OwnBrowser, OwnClinic } from "./restartable.ts";

const buildOf = (page: Page) => page.locator("meta[name=tvr-build]").getAttribute("content");
/**
 * Resolves once the list in the browser's cache names a kept portal; until then the poll goes on.
 * LIST is passed as an argument because the inner function runs in the page, where this module's
 * imports don't exist.
 */
const isKept = (page: Page) =>
  expect
    .poll(() => page.evaluate(async (list) => (await (await caches.match(list))?.json())?.portal, LIST))
    .toBeTruthy();

test("the portal says that it needs a connection, and shows the visits as soon as there is one, in its newest build", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  let [page] = browser.context.pages() as [Page];
  await signInPatient(page, "sara", clinic.url);
  // The clinic may stop only after this. Otherwise the phone could have nothing to open without a
  // connection.
  await isKept(page);
  const before = await buildOf(page);

  await clinic.stop();
  await browser.restart();
  // The restart ends the old page, so the variable must point to a page of the new context.
  [page] = browser.context.pages() as [Page];
  await page.goto(`${clinic.url}/portal`);
  await expect(page.getByRole("heading", { name: "لا يوجد اتصال بالإنترنت" })).toBeVisible();
  // From here the test neither reloads nor navigates: the open page has to notice the clinic and
  // fetch the newer build itself.
  await clinic.start(nextBuild(clinic.folder));
  await expect(page.locator("[data-portal-page=visits]")).toBeVisible();
  expect(await buildOf(page)).not.toBe(before);
});
