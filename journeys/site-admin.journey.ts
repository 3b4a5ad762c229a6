// The clinic's public site is edited in the staff app: who may, how they get there, and what becomes of a text that isn't
// saved yet.
import type { Page } from "@playwright/test";
import { type Clinic, emailOf, enterPassword, expect, openAs, type Person, signIn, test } from "./clinic.ts";

/**
 * Follows the right to edit the public site from the owner's switches to the screens and the API,
 * and then the editor itself. The small locators at the top are shared by the tests, and each
 * takes the page as an argument because several tests have two pages open. Rights are changed
 * either on the owner's screen or straight through the API while another page stays open. The last
 * test keeps one unsaved title through a change of tab, a change of screen and a refused reload.
 */
const SCREEN = "/app/siteadmin";
const EDIT_MODE = "/app/siteadmin?edit=1";

const tab = (page: Page, name: string) => page.getByRole("tab", { name });
const forms = (page: Page) => page.locator("[data-website-tabs]");
const forbidden = (page: Page) => page.getByText("لا صلاحية لهذه الشاشة.");
const rightOf = (page: Page, person: string) => page.getByRole("switch", { name: person });

/**
 * Turns the outcome into a word that can be compared: "answered" on success, otherwise what
 * follows "answered " in the error, so a message ending in "answered 403" gives "403".
 */
const statusFor = async (clinic: Clinic, person: Person): Promise<string> =>
  clinic.ask(person, "GET", "/site-content/posts").then(
    () => "answered",
    (error: Error) => error.message.replace(/.*answered /, ""),
  );

test("the owner decides who edits the site, and it counts at once", async ({ page, clinic, browser }) => {
  await openAs(page, "owner", "/app");
  // A second context has its own cookies, so the owner and the dentist are signed in side by side.
  const device = await browser.newContext({ baseURL: clinic.url });
  const colleague = await device.newPage();
  await openAs(colleague, "dentist", EDIT_MODE);
  await expect(forbidden(colleague)).toBeVisible();
  expect(await statusFor(clinic, "dentist")).toBe("403");

  await page.goto(SCREEN);
  // The two switches work in opposite directions: this one grants the dentist the right, the next
  // one takes the receptionist's away.
  await rightOf(page, "د. رند العزاوي").click();
  await expect(page.getByText("تم منح صلاحية المحتوى")).toBeVisible();
  await rightOf(page, "زينب كريم").click();
  await expect(page.getByText("تم سحب صلاحية المحتوى")).toBeVisible();

  // A reload is enough for the new right to count; the dentist doesn't sign in again.
  await colleague.reload();
  await expect(forms(colleague)).toBeVisible();
  expect(await statusFor(clinic, "dentist")).toBe("answered");
  expect(await statusFor(clinic, "reception")).toBe("403");
  await device.close();
});

test("a receptionist whose right was taken away meanwhile is told so, and gets back in once they have it again", async ({
  page,
  clinic,
}) => {
  const [{ id }] = (await clinic.ask("owner", "GET", "/content-admins")).staff.filter(
    ({ role }: { role: string }) => role === "receptionist",
  );
  const allow = (on: boolean) => clinic.ask("owner", "POST", "/content-admins", { staffId: id, on });
  const openByMenu = async () => {
    await page.getByRole("button", { name: "حسابي" }).click();
    await page.locator("[data-account-siteadmin]").click();
  };
  await openAs(page, "reception", "/app/reservations");
  // The right goes after the page has loaded, so the menu still offers the entry and the refusal
  // comes from the screen it opens.
  await allow(false);
  await openByMenu();
  await expect(forbidden(page)).toBeVisible();
  await page.getByRole("button", { name: "حسابي" }).click();
  await expect(page.locator("[data-account-siteadmin]")).toHaveAttribute("data-nav-locked", "1");
  await page.keyboard.press("Escape");

  // Leaving for another screen clears the refusal, so that the next opening is a fresh visit.
  await page.getByRole("button", { name: "المحادثات", exact: true }).first().click();
  await expect(forbidden(page)).toBeHidden();
  await allow(true);
  // The entry was locked a moment ago, yet opening it has to work without a reload or a new
  // sign-in.
  await openByMenu();
  await expect(page.locator("[data-open-site-edit]")).toBeVisible();
});

test("the site opens in edit mode from the app, and each of its pages as a visitor sees it", async ({
  page,
  clinic,
}) => {
  await openAs(page, "reception", SCREEN);
  const opened = page.waitForEvent("popup");
  await page.locator("[data-open-site-edit]").click();
  const site = await opened;
  await expect(site).toHaveURL(clinic.url + EDIT_MODE);
  await expect(forms(site)).toBeVisible();

  for (const link of await page.locator("[data-site-preview-link]").all()) {
    const answer = await page.request.get((await link.getAttribute("href")) ?? "");
    // The address is compared with itself so that a failure prints which page didn't answer 200.
    expect([answer.url(), answer.status()]).toEqual([answer.url(), 200]);
  }
});

test("from an installed app the site asks for a sign-in, which leads on to the edit mode", async ({
  page,
  clinic,
  remotePages,
}) => {
  await signIn(page, "owner", remotePages);
  await page.goto(remotePages + SCREEN);
  const opened = page.waitForEvent("popup");
  await page.locator("[data-open-site-edit]").click();
  const site = await opened;
  // The installed app runs at another address, so its session doesn't count here. The next
  // parameter stands for /site?edit=1, which leads on to the edit mode.
  await expect(site).toHaveURL(`${clinic.url}/login?next=%2Fsite%3Fedit%3D1`);
  await enterPassword(site, emailOf("owner"));
  await expect(site).toHaveURL(clinic.url + EDIT_MODE);
  await expect(forms(site)).toBeVisible();
});

test("on a phone, by keyboard: an unsaved text stays in its tab and over another screen, and a reload asks", async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openAs(page, "owner", EDIT_MODE);
  await tab(page, "الهوية").first().focus();
  await page.keyboard.press("End");
  await expect(tab(page, "المنشورات والفعاليات")).toBeFocused();
  await page.getByRole("button", { name: "منشور جديد" }).press("Enter");
  const title = page.locator("[data-content-new]").getByLabel("العنوان · العربية");
  await title.fill("عيادتنا مفتوحة");
  // Home moves to the first tab and opens it as well, which is why the title disappears while its
  // text stays unsaved.
  await tab(page, "المنشورات والفعاليات").press("Home");
  await expect(title).toBeHidden();
  await expect(page.getByRole("img", { name: "تغييرات غير محفوظة" })).toBeVisible();
  // A page wider than the 390 pixels of the window would scroll sideways.
  expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(390);

  await page.getByRole("button", { name: "الحجوزات" }).click();
  await expect(page.getByRole("heading", { name: "الحجوزات", exact: true, level: 1 })).toBeVisible();
  await page.getByRole("button", { name: "حسابي" }).click();
  await page.locator("[data-account-siteadmin]").click();
  // The title is visible without choosing its tab again, so the editor comes back with the tab as
  // well as the text.
  await expect(title).toBeVisible();
  await expect(title).toHaveValue("عيادتنا مفتوحة");

  await tab(page, "الهوية").first().click();
  const question = page.waitForEvent("dialog");
  // The reload can't be awaited, because it hangs until the dialog is answered. Dismissing the
  // dialog cancels it, and the catch keeps that rejection from failing the test.
  void page.reload().catch(() => {});
  const asked = await question;
  expect(asked.type()).toBe("beforeunload");
  await asked.dismiss();
  await expect(page.getByRole("img", { name: "تغييرات غير محفوظة" })).toBeVisible();
});
