// The clinic's owner has a backup prepared and takes it.
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { startDesktop } from "../doubles/desktop-host.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import type { ArchiveManifest } from "../src/data/records/administration.ts";
import { downloadOf, holdFiles, prepareArchive, startDownload } from "./archives.ts";
import { expect, openAs, test } from "./clinic.ts";
import { addNote, notes, openByLink, openNotes } from "./records.ts";

test("in a browser the owner has a zip file prepared and downloads it", async ({ page }) => {
  await openAs(page, "owner", "/app/datasec");
  await page.getByRole("button", { name: "تجهيز ملف النسخة الاحتياطية" }).click();
  // The download is awaited from before the click, so that a quick one isn't missed.
  const download = page.waitForEvent("download");
  await page.locator("[data-ds-download]").click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(/^clinic-backup-\d{4}-\d\d-\d\d\.zip$/);
  // Zip files begin with the letters PK. This tells a real archive from, say, an error page saved
  // under the right name.
  expect((await readFile(await file.path())).subarray(0, 2).toString()).toBe("PK");
});

/** Everything that this browser has stored for the page. */
const stored = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    // Spreading copies the storage entries into plain objects. The history state and the address
    // are included because a key could linger there as well.
    const found: unknown[] = [{ ...localStorage }, { ...sessionStorage }, history.state, location.href];
    // IndexedDB answers through events. This turns one request into a promise, so that the loop
    // below can take the databases and stores in turn.
    const answerOf = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    for (const { name } of await indexedDB.databases()) {
      // Opening without a version takes the database as it stands and triggers no upgrade.
      const database = await answerOf(indexedDB.open(name as string));
      for (const store of database.objectStoreNames) {
        found.push(store, await answerOf(database.transaction(store).objectStore(store).getAll()));
      }
      // A connection left open could block a later upgrade or deletion of the database by the app.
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
  // The key is displayed with spaces in it. They are removed here and below, so that the
  // comparison doesn't depend on how it is laid out.
  const key = (await shown.innerText()).replace(/\s/g, "");
  expect(key).toHaveLength(56);

  await page.goBack();
  await expect(page).toHaveURL(/\/app$/);
  await expect(dialog).toBeHidden();
  await page.goForward();
  // It must be the same key as before. A fresh one would mean that the key the owner may already
  // have written down is not the one shown.
  await expect.poll(async () => (await shown.innerText()).replace(/\s/g, "")).toBe(key);

  // Dropping all but letters, digits and underscores joins a key that was stored in groups, with
  // spaces or dashes between them, so it would still be found.
  const everything = (await stored(page)).replace(/\W/g, "");
  // Proves that the search had something to look through. With nothing collected, the next check
  // would pass for no reason.
  expect(everything).toContain("dc_");
  // The first 12 of the 56 characters are enough to look for, so a key that was stored in part is
  // noticed too.
  expect(everything).not.toContain(key.slice(0, 12));

  await dialog.getByRole("checkbox").check();
  await dialog.getByRole("button", { name: "متابعة" }).click();
  await expect(page.locator("[data-ds-archive-desktop]")).toBeFocused();
});

/** The names of an archive's files on the disk, as its manifest wants them. */
async function filesOf(folder: string) {
  const { objects }: ArchiveManifest = JSON.parse(await readFile(join(folder, "manifest.json"), "utf8"));
  // The manifest also lists objects with another status, and no file is expected for those. Files
  // are named by their SHA-256, and both lists are sorted because a folder's order means nothing.
  const wanted = objects.filter(({ status }) => status === "stored").map(({ sha256 }) => sha256);
  return { wanted: wanted.sort(), here: (await readdir(join(folder, "objects"))).sort() };
}

test("a backup over a slow line goes on while its owner works, and is whole with its key when they come back", async ({
  page,
}, info) => {
  const disk = info.outputPath("disk");
  await startDesktop(page, disk);
  // The files are held from before the download starts, so it is sure to be still running while
  // the owner works elsewhere.
  const letFilesCome = await holdFiles(page);
  await openAs(page, "owner", "/app");
  await openByLink(page, "/app/datasec");
  const key = await prepareArchive(page);
  await page.locator("[data-ds-key-beside]").check();
  await startDownload(page);
  const progress = downloadOf(page);
  await expect(progress).toHaveAttribute("data-phase", "running");

  await openByLink(page, "/app/reservations");
  await page.getByRole("button", { name: "حجز جديد" }).click();
  const sheet = page.getByRole("dialog", { name: "حجز جديد" });
  // The question mark in the pattern is the Arabic one, an ordinary character and not a
  // quantifier.
  await sheet.getByRole("combobox", { name: /^مريض سابق؟/ }).fill("سارة");
  await page.getByRole("option", { name: demoPatients.sara.fullNameAr }).click();
  await sheet.getByLabel("اليوم").selectOption("غداً");
  // Takes the first time of day that can still be chosen, whatever the seeded bookings have left
  // free.
  await sheet
    .getByRole("button", { name: /^\d\d:\d\d$/, disabled: false })
    .first()
    .click();
  // Exact, since the word is also part of longer names such as that of the button which opened
  // this sheet.
  await sheet.getByRole("button", { name: "حجز", exact: true }).click();
  await expect(page.getByText("تم الحجز", { exact: true })).toBeVisible();
  await openNotes(page, demoPatients.sara.id);
  await addNote(page, "تفضّل المساء");
  await expect(notes(page).filter({ hasText: "تفضّل المساء" })).toBeVisible();

  letFilesCome();
  const [name = ""] = await readdir(disk);
  // The files were let go a moment ago, so the key file is polled for. The folder is compared
  // after that in one go, without retries.
  await expect.poll(() => readdir(join(disk, name))).toContain("backup key");
  const keyFile = await readFile(join(disk, name, "backup key"), "utf8");
  // The file may group the key with dashes and hold other words around it, so it is searched for
  // the bare key.
  expect(keyFile.replace(/[\s-]/g, "")).toContain(key.replace(/\s/g, ""));
  const { wanted, here } = await filesOf(join(disk, name));
  // Two empty lists would be equal as well, so there must be several files before the comparison
  // means anything.
  expect(wanted.length).toBeGreaterThan(3);
  expect(here).toEqual(wanted);

  await openByLink(page, "/app/datasec");
  // The screen was left during the download and still has to show how it ended, with the folder
  // and the key's place.
  await expect(progress).toContainText("تم تنزيل الأرشيف والتحقق منه");
  await expect(progress).toContainText(`حُفظ في: ${join(disk, name)}`);
  await expect(page.getByText("مفتاح الاستعادة محفوظ أيضاً في المجلد")).toBeVisible();
});
