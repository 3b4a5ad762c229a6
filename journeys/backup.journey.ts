// The clinic's owner has a backup prepared and takes it.
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import { startDesktop } from "../doubles/desktop-host.ts";
import { expect, openAs, test } from "./clinic.ts";

test("in a browser the owner has a zip file prepared and downloads it", async ({ page }) => {
  await openAs(page, "owner", "/app/datasec");
  await page.getByRole("button", { name: "تجهيز ملف النسخة الاحتياطية" }).click();
  const download = page.waitForEvent("download");
  await page.locator("[data-ds-download]").click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^clinic-backup-\d{4}-\d\d-\d\d\.zip$/);
  expect((await readFile(await file.path())).subarray(0, 2).toString()).toBe("PK");
});

/** Everything that this browser has stored for the page. */
const stored = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const found: unknown[] = [{ ...localStorage }, { ...sessionStorage }, history.state, location.href];
    const answerOf = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    for (const { name } of await indexedDB.databases()) {
      const database = await answerOf(indexedDB.open(name as string));
      for (const store of database.objectStoreNames) {
        found.push(store, await answerOf(database.transaction(store).objectStore(store).getAll()));
      }
      database.close();
    }
    return JSON.stringify(found);
  });

test("in the desktop app a new key is shown again to an owner who left the screen, and is stored nowhere", async ({
  page,
}, info) => {
  await startDesktop(page, info.outputPath("disk"));
  await openAs(page, "owner", "/app");
  await page.getByRole("button", { name: "حسابي" }).click();
  await page.locator("[data-account-datasec]").click();
  await page.locator("[data-ds-archive-prepare]").click();
  const dialog = page.getByRole("dialog", { name: "مفتاح الاستعادة" });
  const shown = dialog.locator("code");
  const key = (await shown.innerText()).replace(/\s/g, "");
  expect(key).toHaveLength(56);

  await page.goBack();
  await expect(page).toHaveURL(/\/app$/);
  await expect(dialog).toBeHidden();
  await page.goForward();
  await expect.poll(async () => (await shown.innerText()).replace(/\s/g, "")).toBe(key);

  const everything = (await stored(page)).replace(/\W/g, "");
  expect(everything).toContain("dc_");
  expect(everything).not.toContain(key.slice(0, 12));

  await dialog.getByRole("checkbox").check();
  await dialog.getByRole("button", { name: "متابعة" }).click();
  await expect(page.locator("[data-ds-archive-desktop]")).toBeFocused();
});
