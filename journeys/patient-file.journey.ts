// A patient who was added without a network has a page from the first moment, and keeps it when the clinic knows him.
import { expect, test } from "./clinic.ts";
import { addPatient, cutNetwork, joinNetwork, openRecords } from "./records.ts";

test("the file of a patient added offline stays as it is while its address gets the clinic's id", async ({
  page,
  context,
  clinic,
}) => {
  await openRecords(page, "reception");
  await cutNetwork(context);
  await addPatient(page, "حيدر صالح", "0770 111 2233");
  const pendingId = new URL(page.url()).searchParams.get("patient") ?? "";
  expect(pendingId).toMatch(/^pending:/);

  const tab = await context.newPage();
  await tab.setViewportSize({ width: 390, height: 400 });
  await tab.goto(`/app/profiles/${pendingId}`);
  const name = tab.getByRole("heading", { name: "حيدر صالح" });
  const phone = tab.getByRole("link", { name: "+964 770 111 2233" });
  await expect(name).toBeVisible();
  await expect(phone).toHaveAttribute("href", "tel:07701112233");
  await tab.getByText("لم يُسجَّل شيء بعد.").scrollIntoViewIfNeeded();
  const scrolled = () => tab.locator("[data-role=app-main]").evaluate((main) => main.scrollTop);
  expect(await scrolled()).toBeGreaterThan(0);
  const file = await tab.locator("[data-role=profile-root]").elementHandle();

  await page.close();
  await joinNetwork(context);
  await expect(tab).not.toHaveURL(/pending/, { timeout: 90_000 });
  const [{ id }] = await clinic.ask("reception", "GET", "/patients?q=07701112233");
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles?id=${id}`);
  await expect(name).toBeVisible();
  expect(await file?.evaluate((shown) => shown.isConnected)).toBe(true);
  // no longer as far down as before: the word that there is no network has left the page
  expect(await scrolled()).toBeGreaterThan(0);

  // the address was replaced: above the file still lies the list
  await tab.getByRole("button", { name: "رجوع" }).click();
  await expect(tab).toHaveURL(`${clinic.url}/app/profiles`);
});
