// A patient who was added without a network has a page at once, and keeps it when the clinic gives them an id.
import { expect, signIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, sessionIsKept } from "./network.ts";

test("the open file of a patient added offline stays as it is when the clinic gives the patient an id", async ({
  page,
  context,
  clinic,
}) => {
  await signIn(page, "reception");
  await sessionIsKept(page);
  await page.getByRole("button", { name: "إضافة", exact: true }).click();
  await page.getByLabel("الاسم الكامل").fill("حيدر صالح");
  await page.getByLabel("رقم الهاتف").fill("0770 111 2233");
  await page.getByRole("button", { name: "ذكر" }).click();
  await page.getByLabel("الشكوى الرئيسية").fill("Broken tooth");
  await cutNetwork(context);
  await page.getByRole("button", { name: "حفظ المريض" }).click();
  await expect(page).toHaveURL(/\/app\/profiles\?id=pending/);
  await expect(page.getByText("Broken tooth")).toBeVisible();

  const tab = await context.newPage();
  await tab.setViewportSize({ width: 390, height: 400 });
  await tab.goto(page.url());
  await page.close();
  await expect(tab.getByRole("heading", { name: "حيدر صالح" })).toBeVisible();
  const phone = tab.getByRole("link", { name: "+964 770 111 2233" });
  await expect(phone).toHaveAttribute("href", "tel:07701112233");
  await tab.getByText("Broken tooth").scrollIntoViewIfNeeded();
  const scrolled = () => tab.locator("[data-role=app-main]").evaluate((main) => main.scrollTop);
  expect(await scrolled()).toBeGreaterThan(0);
  const file = await tab.locator("[data-role=profile-root]").elementHandle();

  await joinNetwork(context);
  await expect(tab).not.toHaveURL(/pending/, { timeout: 90_000 });
  const [{ id }] = await clinic.ask("reception", "GET", "/patients?q=07701112233");
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles?id=${id}`);
  expect(await file?.evaluate((shown) => shown.isConnected)).toBe(true);
  // A little less than before, because the notice about the missing network is gone.
  expect(await scrolled()).toBeGreaterThan(0);

  // The new address replaced the old one, so the way back leads to the list.
  await tab.getByRole("button", { name: "رجوع", exact: true }).click();
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles`);
});
