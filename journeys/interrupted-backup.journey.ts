// A backup's download breaks off, and its owner learns that, and how to go on.
import { readdirSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { startDesktop } from "../doubles/desktop-host.ts";
import { downloadOf, holdFiles, prepareArchive, startDownload } from "./archives.ts";
import { emailOf, enterPassword, expect, openAs, signOut, test } from "./clinic.ts";
import { openByLink } from "./records.ts";
import { OwnBrowser, OwnClinic } from "./restartable.ts";

test("after a power cut the app says that the backup is incomplete, and completes it; then it never says so again", async () => {
  // Both are disposed of when the test ends, also when it fails, and in reverse order: first the
  // browser, then the clinic.
  await using clinic = await OwnClinic.open();
  await using browser = await OwnBrowser.open();
  // The folder lies within the browser's profile, so what was downloaded is still there after a
  // crash and a new start.
  const disk = join(browser.profile, "disk");
  // Runs after each start of the browser, because a new context knows nothing of the desktop
  // double set up in the former one. A tab that the browser opened by itself is used before a new
  // one is made.
  const openApp = async () => {
    await startDesktop(browser.context, disk);
    const page = browser.context.pages()[0] ?? (await browser.context.newPage());
    await page.goto(`${clinic.url}/app/datasec`);
    return page;
  };
  const cutPower = async () => {
    // The browser keeps a new session in its memory for half a minute.
    const cookies = await browser.context.cookies();
    const session = await browser.context.newCDPSession(browser.context.pages()[0] as Page);
    // The listener is set before the crash, or the close event could pass unheard and the test
    // would wait for ever.
    const isOff = new Promise((resolve) => browser.context.once("close", resolve));
    // The browser dies before it can answer this command, so the promise may be rejected, and that
    // must not fail the test.
    session.send("Browser.crash").catch(() => {});
    await isOff;
    await browser.start();
    // The cookies go back before a page is loaded, so the owner is still signed in and isn't asked
    // for a password after the cut.
    await browser.context.addCookies(cookies);
  };

  let page = await openApp();
  await enterPassword(page, emailOf("owner"));
  await prepareArchive(page);
  // A handler that does nothing leaves these requests unanswered, so the download begins and can't
  // end. The route goes with the crashed browser, which is why the download can be completed after
  // the first cut.
  await page.route("**/download/objects/*", () => {});
  await startDownload(page);
  await page.locator("[data-ds-history]").click();
  await expect(page.locator("[data-ds-history]")).toContainText("غير مكتمل");
  await cutPower();

  page = await openApp();
  await expect(downloadOf(page)).toContainText("توقف التنزيل");
  await expect(downloadOf(page)).toContainText("الأرشيف في هذا المجلد غير مكتمل بعد.");
  // An incomplete archive must not be announced as saved.
  await expect(page.getByText("حُفظ في")).toBeHidden();
  await page.getByRole("button", { name: "استئناف" }).click();
  await expect(downloadOf(page)).toContainText("تم تنزيل الأرشيف والتحقق منه");
  await cutPower();

  page = await openApp();
  // After a completed download the second start offers a new archive, and has no leftover download
  // to resume.
  await expect(page.locator("[data-ds-archive-start]")).toBeVisible();
  await page.locator("[data-ds-history]").click();
  await expect(page.locator("[data-ds-history]")).toContainText("جاهز");
  await expect(downloadOf(page)).toBeHidden();
  // One entry on the disk shows that resuming went on in the same place and made no second archive
  // beside it.
  expect(readdirSync(disk)).toHaveLength(1);
});

test("after a lost session the same owner finds the download as it was, and completes it with its key", async ({
  page,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  await startDesktop(page, disk);
  // The files are held before the download starts, so it is sure to be running when the session
  // ends. The returned function lets them come.
  const letFilesCome = await holdFiles(page);
  await openAs(page, "owner", "/app/datasec");
  await prepareArchive(page);
  // The same locator is used again after the new sign-in, where the choice must still be checked
  // without being made anew.
  const wantsKey = page.locator("[data-ds-key-beside]");
  await wantsKey.check();
  await startDownload(page);
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "running");

  await openByLink(page, "/app/reservations");
  // The session is ended at the clinic, and the page is then led to another screen, where it has
  // to find that out and show the login.
  await clinic.endSession("owner", "revoke");
  await openByLink(page, "/app/finance");
  await expect(page).toHaveURL(/\/login/);
  // The files are let go once the login is shown, so the download can't have been completed in the
  // session that was lost.
  letFilesCome();
  await enterPassword(page, emailOf("owner"));
  await expect(page).toHaveURL(/\/app/);
  await openByLink(page, "/app/datasec");
  await expect(downloadOf(page)).toContainText("الأرشيف في هذا المجلد غير مكتمل بعد.");
  await expect(wantsKey).toBeChecked();
  await page.getByRole("button", { name: "استئناف" }).click();
  // The key lies in the folder, so the choice made before the session was lost counted for the
  // resumed download too.
  await expect(page.getByText("مفتاح الاستعادة محفوظ أيضاً في المجلد")).toBeVisible();
  await expect(downloadOf(page)).toContainText("حُفظ في");
});

test("a sign-out asks while a backup is downloaded, and its owner can complete it at the next sign-in", async ({
  page,
}, info) => {
  await startDesktop(page, info.outputPath("disk"));
  const letFilesCome = await holdFiles(page);
  await openAs(page, "owner", "/app/datasec");
  await prepareArchive(page);
  await startDownload(page);
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "running");

  await openByLink(page, "/app/reservations");
  await expect(page.getByRole("button", { name: "حجز جديد" })).toBeVisible();
  await signOut(page);
  // This locator serves for both sign-outs: it is looked up anew at each use. The first answer
  // keeps the account and the download running, the second one signs out.
  const question = page.getByRole("dialog", { name: "يجري الآن تنزيل نسخة احتياطية" });
  await question.getByRole("button", { name: "البقاء في الحساب" }).click();
  await openByLink(page, "/app/datasec");
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "running");
  await signOut(page);
  await question.getByRole("button", { name: "تسجيل الخروج" }).click();
  await expect(page).toHaveURL(/\/go$/);

  // Held until the sign-out is through, so the download is certain to be unfinished when the owner
  // comes back.
  letFilesCome();
  await openByLink(page, "/login");
  await enterPassword(page, emailOf("owner"));
  await expect(page).toHaveURL(/\/app/);
  await openByLink(page, "/app/datasec");
  await expect(downloadOf(page)).toContainText("توقف التنزيل");
  await page.getByRole("button", { name: "استئناف" }).click();
  await expect(downloadOf(page)).toContainText("حُفظ في");
});
