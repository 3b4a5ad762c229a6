// The way to a section of the settings, for journeys.
import type { Page } from "@playwright/test";

export async function openSettings(page: Page, section: string): Promise<void> {
  await page.goto("/app/settings");
  await page.locator(`[data-settings-deck-card="${section}"]`).click();
}
