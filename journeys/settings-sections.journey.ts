// Each role finds its own sections in the settings.
import type { Page } from "@playwright/test";
import { expect, keepSignedIn, openAs, type Person, test } from "./clinic.ts";
import { openSettings } from "./settings.ts";

/**
 * Compares what is marked on the settings page with what a role should find there. The values of
 * one attribute are read in page order and joined with spaces, so a missing, extra or misplaced
 * section fails as surely as a wrong one. The table of cases drives one test per role, and the
 * owner's receptionist view goes through the same check with the receptionist's sections.
 */
async function expectSections(page: Page, sections: string, rows: string): Promise<void> {
  const valuesOf = async (mark: string) =>
    (
      await page
        .locator(`[${mark}]`)
        .evaluateAll((all, name) => all.map((one) => one.getAttribute(name)), mark)
    ).join(" ");
  // The cards are polled until the page has drawn them. The admin rows are then read once, so they
  // have to be there as soon as the cards match.
  await expect.poll(() => valuesOf("data-settings-deck-card")).toBe(sections);
  expect(await valuesOf("data-settings-admin")).toBe(rows);
}

const CASES: [Person, sections: string, rows: string][] = [
  ["owner", "admin site team billing appearance app account", "analytics siteadmin datasec"],
  ["dentist", "admin site appearance app account", "analytics"],
  ["reception", "admin site team appearance app account", "siteadmin"],
];

for (const [person, sections, rows] of CASES) {
  test(`the settings of ${person}`, async ({ page }) => {
    await openAs(page, person, "/app/settings");
    await expectSections(page, sections, rows);
  });
}

test("the owner sees the settings as a receptionist does, but the site's administration is open to them", async ({
  page,
}) => {
  await openAs(page, "owner", "/app/settings");
  await page.locator("[data-settings-deck-card=billing]").click();
  await page.getByRole("button", { name: "حسابي" }).click();
  await page.locator("[data-lens-receptionist]").click();
  await expectSections(page, "admin site team appearance app account", "siteadmin");
  await page.locator("[data-settings-deck-card=admin]").click();
  // The selector leaves out a locked row, so this click times out if the receptionist's view locks
  // the owner out.
  await page.locator("[data-settings-admin=siteadmin]:not([data-nav-locked])").click();
  await expect(page).toHaveURL(/\/app\/siteadmin$/);
});

test("on a phone, a section that is opened from the foot of another begins at its top", async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 700 });
  await keepSignedIn(page, "dentist");
  await openSettings(page, "appearance");
  await page.locator("[data-settings-crosslink=to-app]").click();
  // A scroll position kept from the foot of the previous section could leave the back button out
  // of a window 700 pixels high.
  await expect(page.locator("[data-settings-deck-back]")).toBeInViewport();
});
