// How the owner gets an archive of the clinic, in the desktop app.
import type { Page } from "@playwright/test";

/** Has one prepared and keeps its recovery key, which is the answer. */
export async function prepareArchive(page: Page): Promise<string> {
  await page.locator("[data-ds-archive-prepare]").click();
  const dialog = page.getByRole("dialog", { name: "مفتاح الاستعادة" });
  const key = await dialog.locator("code").innerText();
  await dialog.getByRole("checkbox").check();
  await dialog.getByRole("button", { name: "متابعة" }).click();
  return key;
}

export const startDownload = (page: Page) => page.locator("[data-ds-archive-start]").click();
export const downloadOf = (page: Page) => page.locator("[data-ds-archive-progress]");

/** The archive's files arrive only once the returned function was called. Its records arrive at once. */
export async function holdFiles(page: Page): Promise<() => void> {
  const line = Promise.withResolvers<void>();
  await page.route("**/download/objects/*", (route) => line.promise.then(() => route.continue()));
  return line.resolve;
}
