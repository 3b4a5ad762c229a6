// Staff give a patient access to their app. The patient then signs in with their username and their phone number.
import { putPatient } from "../platform/records-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";

test("a patient signs in with the username that the desk issued, and again after a suspension was lifted", async ({
  page,
  context,
  clinic,
}) => {
  // No phone number is given, so the sign-in below relies on the one that the fixture puts in by
  // itself.
  const patientId = putPatient(clinic.platform);
  // The test reads the clipboard back, which the browser refuses without this permission.
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  await openAs(page, "reception", `/app/profiles?id=${patientId}`);
  await page.getByRole("button", { name: "تطبيق المريض" }).click();
  await page.getByRole("tab", { name: "الوصول" }).click();

  await page.getByRole("button", { name: "إنشاء وصول" }).click();
  const username = await page.getByTestId("issued-username").innerText();
  await page.getByRole("button", { name: "نسخ", exact: true }).click();
  await expect(page.getByText("تم نسخ الرابط واسم المستخدم")).toBeVisible();
  const copied = await page.evaluate(() => navigator.clipboard.readText());
  // The copied text has two lines, the address and the username. The phone number isn't in it.
  expect(copied).toBe(`${clinic.url}/portal/login\nاسم المستخدم: ${username}`);
  await expect(page.locator("[data-role=pv-username]")).toContainText(username);

  // Signs in from the test's own process, so the receptionist's session in the browser isn't
  // touched. It answers false for any status outside 200 to 299.
  const signsIn = async () => {
    const body = JSON.stringify({ username, phone: "07701234567" });
    return (await fetch(`${clinic.url}/api/portal/login`, { method: "POST", body })).ok;
  };
  expect(await signsIn()).toBe(true);

  await page.getByRole("button", { name: "إيقاف الدخول" }).click();
  await page.getByRole("button", { name: "نعم، أوقف الدخول" }).click();
  // The page must show the suspension first, or the sign-in below could overtake it and still
  // succeed.
  await expect(page.getByText("موقوف")).toBeVisible();
  expect(await signsIn()).toBe(false);
  await page.getByRole("button", { name: "تجديد الدخول" }).click();
  await expect(page.getByText("جاهز للدخول")).toBeVisible();
  // The username issued at the beginning works again, so renewing doesn't hand out another.
  expect(await signsIn()).toBe(true);
});
