// Where addresses lead that people type, bookmark or get in a message.
import { emailOf, enterPassword, expect, openAs, test } from "./clinic.ts";

test("the root address leads to the entry page", async ({ page, clinic }) => {
  // The whole address is compared, so the query must be gone after the redirect.
  await page.goto("/?from=card");
  await expect(page).toHaveURL(`${clinic.url}/go`);
  await expect(page.getByRole("link", { name: "موظف" })).toBeVisible();
});

test("a patient's own address opens the patient in the list", async ({ page, clinic }) => {
  // The id moves from the path into the query: "p%201" is read as "p 1" and written as "p+1",
  // while the tab stays.
  await openAs(page, "dentist", "/app/profiles/p%201?tab=notes");
  await expect(page).toHaveURL(`${clinic.url}/app/profiles?tab=notes&id=p+1`);
});

test("an unknown path doesn't open a page of the app", async ({ page }) => {
  // A 404 doesn't make goto throw, so the status is read from the response.
  const unknown = await page.goto("/app/nowhere");
  expect(unknown?.status()).toBe(404);
  await expect(page.getByRole("heading")).toContainText("404");

  await page.goto("/privacy");
  await expect(page.getByRole("heading", { name: "الخصوصية" })).toBeVisible();
  await expect(page).toHaveURL(/\/privacy$/);
});

for (const lang of ["ar", "en"]) {
  test(`no page is wider than a phone (${lang})`, async ({ page }) => {
    await page.setViewportSize({ width: 390, height: 844 });
    // The language is checked first, so that the right version is measured. Anything that sticks
    // out sideways pushes the scroll width above 390.
    const expectItFits = async () => {
      await expect(page.locator("html")).toHaveAttribute("lang", lang);
      expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBeLessThanOrEqual(390);
    };
    await page.goto("/go");
    // Chosen only here, English must carry over to the login page and into the app.
    if (lang === "en") await page.getByRole("button", { name: "English" }).click();
    await expectItFits();
    await page.goto("/login");
    // Measuring doesn't wait for content, so the field has to be there first.
    await expect(page.locator("input[name=email]")).toBeVisible();
    await expectItFits();
    await enterPassword(page, emailOf("dentist"));
    await expect(page.getByRole("heading", { name: /د. رند|Dr Rand/ })).toBeVisible();
    await expectItFits();
  });
}
