// In a browser the app opens without a network too, and with one nobody stays on an old page.
import type { Page } from "@playwright/test";
import { putBooking, putItem, putPatient, putVisit } from "../platform/records-fixture.ts";
import { LIST } from "../src/shell/kept-pages/kept-pages.ts";
import { expect, signIn, test } from "./clinic.ts";
import { everythingIsSent, syncChip } from "./network.ts";
import { openBill, openByLink, pay, payments } from "./records.ts";
import { buildOf, OwnBrowser, OwnClinic } from "./restartable.ts";

const NAME = "زينة فاضل";

/** What the device has kept for the staff. */
const keptBuilds = (page: Page): Promise<string[]> =>
  page.evaluate(async (list) => {
    // Nothing is matched before the first build is kept. The answer is then an empty list and not
    // an error, so it can be polled.
    const builds = await (await caches.match(list))?.json();
    return builds?.staff.map(({ build }: { build: string }) => build) ?? [];
  }, LIST);
/** Waits until the device has the page's build, and answers which one that is. Whatever the page asks for comes first. */
const untilKept = async (page: Page) => {
  // The kept builds are listed with the newest first, so the page's own build has to come to the
  // front. The long timeout leaves room for all its files to be stored.
  const build = await buildOf(page);
  await expect.poll(async () => (await keptBuilds(page))[0], { timeout: 90_000 }).toBe(build);
  return build;
};

const booking = (page: Page) => page.getByRole("article", { name: NAME });

test("while the clinic can't be reached, reception starts the computer again, and works on", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  const { platform, url } = clinic;
  const patientId = putPatient(platform, { fullNameAr: NAME });
  putItem(platform, putVisit(platform, patientId), { kind: "procedure", name: "حشوة", cost: 50 });
  const id = putBooking(platform, { nameAr: NAME, patientId });

  let [page] = browser.context.pages() as [Page];
  await signIn(page, "reception", url);
  // The bill is opened while the clinic can be reached, so that it is on the device when it is
  // needed without a network.
  await openBill(page, { id: patientId });
  await untilKept(page);
  const files = await clinic.files();
  // Leaves the files whose first place in the list is an earlier one: in a, b, a the last is
  // found. An empty result means that no file was asked for twice, neither by the page nor for
  // keeping it.
  expect(files.filter((file, place) => files.indexOf(file) !== place)).toEqual([]);

  await page.goto(`${url}/app/reservations`);
  await expect(booking(page)).toBeVisible();
  // The bookings have just been shown and the clinic goes away now, so the reload gets both the
  // page and its data from the device.
  await clinic.stop();
  await page.reload();
  await booking(page).getByRole("button", { name: "وصل" }).click();
  await expect(syncChip(page)).toHaveText("غير متصل · 1 بالانتظار");

  // The arrival still waits to be sent, and it has to outlast the end of the browser. The former
  // page is gone with it, so the variable takes the new one.
  await browser.restart();
  [page] = browser.context.pages() as [Page];
  await page.goto(`${url}/app`);
  await openBill(page, { id: patientId });
  await pay(page, 20_000);
  await expect(payments(page)).toHaveText(/٢٠٬٠٠٠ د\.ع.*بانتظار المزامنة/);
  const tab = await browser.context.newPage();
  // The patients' portal isn't among the kept pages, so a notice appears there. The staff's way
  // in, tried next in the same tab, does open.
  await tab.goto(`${url}/portal`);
  await expect(tab.getByRole("heading", { name: "لا يوجد اتصال بالإنترنت" })).toBeVisible();
  await tab.goto(url);
  await expect(tab).toHaveURL(`${url}/go`);
  await tab.getByRole("link", { name: "موظف" }).click();
  // The arrival and the payment are both counted, also in a tab that made neither of them.
  await expect(syncChip(tab)).toHaveText("غير متصل · 2 بالانتظار");
  await tab.close();

  await clinic.start();
  await page.reload();
  await everythingIsSent(page);
  const { store } = clinic.platform;
  // The platform's own records are read here, as the screen could show changes that were never
  // stored. Exactly one payment may be found, so sending it later must not have doubled it.
  expect(store.all("select status from reservations where id = ?", id)).toEqual([{ status: "arrived" }]);
  expect(store.all("select amountIqd from payments where patientId = ?", patientId)).toEqual([
    { amountIqd: 20_000 },
  ]);
});

test("after an update every page is the clinic's new one, and a tab from before still opens its screens", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  const [old] = browser.context.pages() as [Page];
  await signIn(old, "dentist", clinic.url);
  // The build is remembered once it is kept, so that the update can't come before the device has
  // the old page whole.
  const before = await untilKept(old);

  await clinic.update();
  const page = await browser.context.newPage();
  await page.goto(`${clinic.url}/app`);
  expect(await buildOf(page)).not.toBe(before);
  await untilKept(page);
  // The new build stands first and the former one is still kept, because the open tab goes on
  // using its files.
  expect(await keptBuilds(page)).toEqual([await buildOf(page), before]);

  // Nobody has opened it there, so its code was never loaded.
  await openByLink(old, "/app/analytics");
  await expect(old.getByRole("heading", { name: "التحليلات", level: 1 })).toBeVisible();
  await expect(old.locator("[data-screen-section=charts]")).toBeVisible();
  // The old tab opened the screen with the code of its own build and wasn't moved to the new one
  // on the way.
  expect(await buildOf(old)).toBe(before);
});

test("on a slow line the kept page opens and says that there is an update, which opens when somebody is ready", async () => {
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  const [page] = browser.context.pages() as [Page];
  await signIn(page, "dentist", clinic.url);
  const before = await untilKept(page);

  await clinic.update();
  // Longer than a page waits for the clinic.
  for (const path of ["/app*", "/login"]) await clinic.rule({ path, delayMs: 5000 });
  await page.goto(`${clinic.url}/app/add`);
  // The clinic's answer takes five seconds, so the kept page opens in its place, and the banner
  // tells of the newer one.
  expect(await buildOf(page)).toBe(before);
  const banner = page.locator("[data-update-banner]");
  await expect(banner).toContainText("يتوفر تحديث");
  // Ten minutes are far beyond the waits in this test, so the new page after the reload can't
  // depend on a timely answer to these paths.
  await clinic.rule({ path: "/*", delayMs: 600_000 });

  const name = page.getByLabel("الاسم الكامل");
  await name.fill(NAME);
  const reload = banner.getByRole("button", { name: "إعادة التحميل" });
  // The page asks by itself, and the browser not once more: that would keep the page here.
  const question = page.getByRole("dialog", { name: "كتبت شيئاً ولم يُحفظ بعد" });
  // The first attempt is called off. The name must still be in its field and the button must work
  // again, since the same way is taken once more below.
  await reload.click();
  await expect(question).toContainText("تجده في «إضافة مريض».");
  await question.getByRole("button", { name: "البقاء في الصفحة" }).click();
  await expect(name).toHaveValue(NAME);
  await expect(reload).toBeEnabled();
  await reload.click();
  await question.getByRole("button", { name: "الحذف وإعادة التحميل" }).click();
  // The reload is still under way after the press, so the build is asked for until it is no longer
  // the old one. With the new page open, the banner has nothing left to offer.
  await expect.poll(() => buildOf(page)).not.toBe(before);
  await expect(page.locator("[data-role=app-header]")).toBeVisible();
  await expect(banner).toBeHidden();
});
