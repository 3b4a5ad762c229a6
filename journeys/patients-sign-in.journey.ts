// How patients get into their portal and out of it again, also when something stands in the way.
import type { Page } from "@playwright/test";
import { demoPortalUsers } from "../platform/seed/portal.ts";
import { expect, test } from "./clinic.ts";
import { goOffline, joinNetwork } from "./network.ts";
import { signInPatient, staffPage, takeInHand } from "./patients.ts";
import { openSettings } from "./settings.ts";

test.use({ viewport: { width: 390, height: 780 }, hasTouch: true });

const { sara, ahmed } = demoPortalUsers;

const usernameField = (page: Page) => page.getByLabel("اسم المستخدم", { exact: true });
const visits = (page: Page) => page.locator("[data-portal-visit]");
const greeting = (page: Page) => page.getByRole("heading", { level: 1 });

test("a patient who forgot their username asks for it; the desk finds it, and the patient gets in", async ({
  page,
  browser,
  clinic,
}) => {
  await page.goto("/portal");
  // The number is all that is filled in: the username stays empty, as it is what the patient
  // lacks.
  await page.getByLabel("رقم الموبايل", { exact: true }).fill(sara.patient.mobilePhone);
  await page.getByRole("button", { name: "نسيت اسم المستخدم؟" }).click();
  await page.getByRole("button", { name: "اطلب اسم المستخدم" }).click();
  await expect(page.getByRole("status")).toContainText("ستتواصل معك عيادتك");

  // The desk works in a browser context of its own, so the patient's page stays open and is used
  // again below.
  const desk = await staffPage(browser, clinic, "reception");
  await openSettings(desk, "team");
  await expect(desk.locator("[data-rr-row]", { hasText: sara.patient.fullNameAr })).toBeVisible();
  await desk.goto(`/app/profiles?id=${sara.patient.id}`);
  await desk.getByRole("button", { name: "تطبيق المريض" }).click();
  await desk.getByRole("tab", { name: "الوصول" }).click();
  // The username is read from the desk's screen and not from the seed data, so the sign-in below
  // also proves that the desk is shown the right one.
  const username = await desk.locator("[data-portal-access] dd").first().innerText();
  await desk.context().close();

  await page.getByRole("button", { name: "العودة إلى تسجيل الدخول" }).click();
  await usernameField(page).fill(username);
  await page.keyboard.press("Enter");
  await expect(visits(page)).toHaveCount(3);
});

test("without a network nobody is signed out, and the patient reads so; later the next patient on this phone sees only their own", async ({
  page,
  context,
}) => {
  await signInPatient(page, "sara");
  // The page was opened anew, as phones do.
  await page.reload();
  // The visits must be back before the network goes, or the failed sign-out would be tried on a
  // page that is still loading.
  await expect(visits(page)).toHaveCount(3);
  await goOffline(context);
  const leave = page.getByRole("button", { name: "خروج" });
  await leave.click();
  await expect(page.getByRole("alert")).toContainText("ما زلت مسجّل الدخول");
  // A failed sign-out must not clear the screen: the session still exists, and an empty page would
  // look as if the patient had left.
  await expect(visits(page)).toHaveCount(3);

  await joinNetwork(context);
  await leave.click();
  await expect(usernameField(page)).toBeVisible();
  // Both storages are joined into one text inside the page, so that one search covers everything
  // the portal may have left there.
  const left = () => page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }));
  expect(await left()).not.toContain(sara.id);
  // The account and the patient have separate ids, and neither may stay behind for the next
  // person.
  expect(await left()).not.toContain(sara.patient.id);

  await signInPatient(page, "ahmed");
  await expect(greeting(page)).toContainText("أحمد");
  // The history still holds entries from the first patient's time, so going back must not bring
  // their name to the screen.
  await page.goBack();
  await expect(page.getByText("سارة")).toHaveCount(0);
});

test("a patient asks for the deletion of their account; the clinic ends their access while their visits are on the screen, and they are gone", async ({
  page,
  browser,
  clinic,
}) => {
  await signInPatient(page, "ahmed");
  await page.locator("[data-portal-nav-item=alerts]").click();
  await page.locator("[data-delete-account-open]").click();
  await page.locator("[data-delete-account-confirm]").click();
  // The owner may look only after this, because the alert they search for comes from this request.
  await expect(page.getByText("وصل طلبك إلى العيادة")).toBeVisible();
  await page.locator("[data-portal-nav-item=visits]").click();
  // The visits have to be on the screen when access ends. Without that, finding none at the end
  // would say nothing about their removal.
  await expect(visits(page).first()).toBeVisible();

  const office = await staffPage(browser, clinic, "owner");
  await office.getByRole("button", { name: "إظهار التنبيهات" }).click();
  await office.getByRole("button", { name: /^عرض الكل/ }).click();
  const wish = office
    .getByRole("dialog")
    .locator("[data-attn-kind=alert]", { hasText: "طلب حذف حساب المريض" });
  await expect(wish).toContainText(ahmed.patient.fullNameAr);
  await wish.getByRole("button", { name: "طلب حذف حساب المريض" }).click();
  await wish.getByRole("button", { name: "فتح ملف المريض" }).click();
  await office.getByRole("button", { name: "تطبيق المريض" }).click();
  await office.getByRole("tab", { name: "الوصول" }).click();
  await office.getByRole("button", { name: "إيقاف الدخول" }).click();
  await office.getByRole("button", { name: "نعم، أوقف الدخول" }).click();
  // The new state is awaited before the office closes, so the patient's page can't ask while their
  // access is still valid.
  await expect(office.getByText("موقوف")).toBeVisible();
  await office.context().close();

  // The page learns from its next question to the clinic that access has ended; the focus event
  // prompts it without a reload.
  await takeInHand(page);
  await expect(page).toHaveURL(/\/portal\/login$/);
  await expect(visits(page)).toHaveCount(0);
  await expect(page.getByText("تم تسجيل خروجك. سجّل الدخول مرة أخرى.")).toBeVisible();
  // Both details are the right ones, so the refusal comes from the stopped access and not from a
  // mistake in typing.
  await usernameField(page).fill(ahmed.username);
  await page.getByLabel("رقم الموبايل", { exact: true }).fill(ahmed.patient.mobilePhone);
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toContainText("تعذّر الدخول");
  // After a refusal the username stays in the field, so the patient needn't type it again.
  await expect(usernameField(page)).toHaveValue(ahmed.username);
});
