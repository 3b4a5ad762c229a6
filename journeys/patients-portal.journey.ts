// A patient looks after their visits, and talks with their clinic.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, test } from "./clinic.ts";
import { signInPatient } from "./patients.ts";

test.use({ viewport: { width: 390, height: 780 }, hasTouch: true });

const { sara } = demoPatients;

const visits = (page: Page, state: string) => page.locator(`[data-portal-visit-state=${state}]`);
const open = (page: Page, key: string) => page.locator(`[data-portal-nav-item=${key}]`).click();
/**
 * It names no tab, so a count of 0 means that no tab at all has a badge.
 */
const badge = (page: Page) => page.locator("[data-portal-nav-badge]");

test("a patient sees their visits, each with only its own buttons; after they have signed out, nobody does", async ({
  page,
}) => {
  await signInPatient(page, "sara");
  // A list of texts must match in number and order, so an extra button on the visit fails as well.
  await expect(visits(page, "booked").first().getByRole("button")).toHaveText([
    "تغيير الموعد",
    "إلغاء الحجز",
  ]);
  // This takes the buttons of all requested visits together, so a single text also means a single
  // button among them.
  await expect(visits(page, "requested").getByRole("button")).toHaveText(["إلغاء الطلب"]);
  await expect(visits(page, "declined").getByRole("button")).toHaveText(["احجز موعداً جديداً"]);
  await expect(visits(page, "declined").locator("[data-portal-decline-reason]")).toBeVisible();

  // Their visits are in the browser's history twice.
  await page.evaluate(() => history.pushState(null, "", "/portal"));
  // Because of the entry just added, going back after the sign-out leads to the portal's address
  // again, not out of it.
  await page.getByRole("button", { name: "خروج" }).click();
  const signInForm = page.getByLabel("اسم المستخدم", { exact: true });
  await expect(signInForm).toBeVisible();
  await page.goBack();
  await expect(page).toHaveURL(/\/portal\/login$/);
  // Going back may restore a page that the browser has kept. This is a full load, which has to end
  // at the sign-in as well.
  await page.goto("/portal");
  await expect(page).toHaveURL(/\/portal\/login$/);
  await expect(signInForm).toBeVisible();
});

test("a clinic that has turned English off shows Arabic and no switch, also to somebody who had chosen English", async ({
  page,
}) => {
  await signInPatient(page, "sara");
  const greeting = page.getByRole("heading", { level: 1 });
  const toEnglish = page.getByRole("button", { name: "Switch to English" });
  await toEnglish.click();
  await expect(greeting).toHaveText("Hi Sara");
  // The clinic's real answer is fetched and one field replaced, so the rest of the brand stays as
  // it is. The page has read the brand already, hence the reload below.
  await page.route("**/api/site/brand", async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), enDisabled: true } });
  });
  await page.reload();
  await expect(greeting).toHaveText("مرحبًا سارة");
  // The choice of English was made before the reload, so the Arabic greeting and the missing
  // switch show that the clinic's setting outweighs it.
  await expect(toEnglish).toHaveCount(0);
});

test("a sign-out that doesn't reach the clinic says so, because the next person on this phone would be in", async ({
  page,
  clinic,
}) => {
  await signInPatient(page, "sara");
  // It fails once. The first press must leave the patient signed in and say so, and the second one
  // gets through.
  await clinic.rule({ path: "/api/portal/logout", status: 503, times: 1 });
  await page.getByRole("button", { name: "خروج" }).click();
  await expect(page.getByRole("alert")).toContainText("ما زلت مسجّل الدخول");
  await expect(visits(page, "booked").first()).toBeVisible();
  await page.getByRole("button", { name: "خروج" }).click();
  await expect(page).toHaveURL(/\/portal\/login$/);
});

test("a request that the patient cancels is gone, although the clinic's answer is lost", async ({
  page,
  clinic,
}) => {
  await signInPatient(page, "sara");
  // The clinic does cancel the request, but the page gets a 502. It has to find out what became of
  // it, as the patient presses nothing more.
  await clinic.rule({ path: "/api/portal/booking", drop: "after", status: 502, times: 1 });
  await page.getByRole("button", { name: "إلغاء الطلب" }).click();
  await page.getByRole("button", { name: "نعم، ألغِ الحجز" }).click();
  await expect(page.getByText("تم إلغاء حجزك.")).toBeVisible();
  await expect(visits(page, "requested")).toHaveCount(0);
  await page.reload();
  // The visits must be there before the next check, since a page that is still loading has no
  // requested visit either.
  await expect(visits(page, "booked").first()).toBeVisible();
  await expect(visits(page, "requested")).toHaveCount(0);
});

test("on a slow line a question makes one message, and the sentence that is typed meanwhile stays; the answer comes by itself", async ({
  page,
  clinic,
}) => {
  await signInPatient(page, "sara");
  await open(page, "chat");
  const field = page.getByRole("textbox", { name: "اكتب رسالة…" });
  const message = (text: string) => page.locator("[data-msg-id]", { hasText: text });
  // The clinic gets the first try, but its answer is lost, and what the clinic has can't be read.
  const path = "/api/portal/queries";
  // Both tries share this. The delay of 1.5 seconds leaves time to type on while the question is
  // under way.
  const sending = { method: "POST", path, delayMs: 1500, times: 1 };
  await clinic.rule({ ...sending, drop: "after", status: 502 });
  // As long as the list can't be read, the page can't discover that the clinic already has the
  // question.
  await clinic.rule({ method: "GET", path, status: 503 });
  await field.fill("هل آكل اليوم؟");
  await page.keyboard.press("Enter");
  await page.keyboard.type("ومتى");
  // After the failure the question returns to the field, in front of the words typed meanwhile and
  // parted from them by a space. Neither text may overwrite the other.
  await expect(field).toHaveValue("هل آكل اليوم؟ ومتى");
  // Reading works again before the second try, which is slow but gets its answer.
  await clinic.rule({ method: "GET", path, times: 0 });
  await clinic.rule(sending);
  await page.keyboard.press("Enter");
  // The retry concerns the question alone. The later words aren't sent along with it; they stay in
  // the field.
  await expect(field).toHaveValue("ومتى");
  await expect(message("هل آكل اليوم؟")).toHaveCount(1);

  await clinic.ask("dentist", "POST", `/patients/${sara.id}/queries/answer`, { body: "نعم، بعد ساعة" });
  // There is no reload and no focus event here, so the page must fetch the answer in its own time,
  // and the wait is long enough for that.
  await expect(message("نعم، بعد ساعة")).toBeVisible({ timeout: 40_000 });
  await expect(message("هل آكل اليوم؟")).toHaveCount(1);
});

test("alerts that were opened count as read, also after a reload; a wish to delete the account reaches the clinic", async ({
  page,
  clinic,
}) => {
  await signInPatient(page, "sara");
  // The badge must be seen first; otherwise its absence later would prove nothing.
  await expect(badge(page)).toBeVisible();
  // The wait is set up before the tab opens, as the answer could come before anybody listens for
  // it.
  const marked = page.waitForResponse("**/api/portal/notifications/read");
  await open(page, "alerts");
  await expect(badge(page)).toHaveCount(0);
  // The badge goes from the screen on its own account. A reload before the clinic has answered
  // could break off the request and bring the badge back.
  await marked;
  await page.reload();
  await expect(page.locator("[data-portal-page=visits]")).toBeVisible();
  await expect(badge(page)).toHaveCount(0);

  await open(page, "alerts");
  await page.locator("[data-delete-account-open]").click();
  await page.getByRole("textbox").fill("انتقلت إلى مدينة أخرى");
  await page.locator("[data-delete-account-confirm]").click();
  await expect(page.getByText("وصل طلبك إلى العيادة")).toBeVisible();

  // The reason is looked for anywhere in what the owner is told, so the check doesn't depend on
  // which field carries it.
  const told = await clinic.ask("owner", "GET", "/notifications");
  expect(JSON.stringify(told)).toContain("انتقلت إلى مدينة أخرى");
});
