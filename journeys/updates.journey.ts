// In the phone app: a newer version is offered, installed, or put off until the next one.
import { createHash } from "node:crypto";
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { installPhone } from "../doubles/phone.ts";
import { expect, signIn, test } from "./clinic.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });
// The test points this setting at its own output folder. The hook puts it back to null even when
// the test fails halfway.
test.afterEach(({ clinic }) => {
  clinic.platform.settings.releasesFolder = null;
});

test("the receptionist updates the app, dismisses the next update, and is offered the one after it", async ({
  page,
  clinic,
  remotePages,
}, testInfo) => {
  // Counts the answers to the version check, whichever page origin asked for them.
  let checks = 0;
  page.on("response", (response) => {
    if (response.url() === `${clinic.url}/releases/latest.json`) checks++;
  });
  const comeBack = () => page.evaluate(() => window.phoneDouble?.emit("appEvents.resume", {}));
  const banner = page.locator("[data-update-banner]");

  // Init scripts run before a page's own scripts, so the phone double is there when the app first
  // looks for it.
  await page.addInitScript(installPhone, {});
  await page.goto(`${remotePages}/login`);
  await expect(banner).toBeVisible();
  // The banner does not cover the page's last control.
  await page.getByRole("button", { name: "English" }).click({ trial: true });
  await signIn(page, "reception", remotePages);
  await expect(banner).toContainText("يتوفر تحديث — 1.6.19");
  await banner.getByRole("button", { name: "تحديث" }).click();
  await expect(banner).toContainText("جارٍ فتح المُثبِّت…");

  const url = `${clinic.url}/releases/android/tavrin-clinic-1.6.19.apk`;
  // The checksum is worked out from the bytes the clinic really serves, so the installer call is
  // compared with the file and not with a published value.
  const file = new Uint8Array(await (await fetch(url)).arrayBuffer());
  const sha256 = createHash("sha256").update(file).digest("hex");
  const handedOver = await page.evaluate(() =>
    window.phoneDouble?.calls.filter(({ call }) => call === "TavrinUpdater.installApk"),
  );
  expect(handedOver).toEqual([{ call: "TavrinUpdater.installApk", with: { url, sha256 } }]);

  await banner.getByText("لاحقًا").click();
  await expect(banner).toBeHidden();
  // Set to zero before the reload, so that checks made earlier can't satisfy the poll, which needs
  // at least two new ones.
  checks = 0;
  await page.reload();
  // A second check begins only after the first has taken effect.
  await expect.poll(() => comeBack().then(() => checks)).toBeGreaterThan(1);
  await expect(banner).toBeHidden();

  const releases = testInfo.outputPath("releases");
  // Both files are written before the setting points to the folder, so a check can't find it half
  // filled. Version 1.6.20 follows the dismissed 1.6.19, so the banner has to return.
  mkdirSync(releases, { recursive: true });
  writeFileSync(join(releases, "tavrin.apk"), "the next app");
  const next = { versionName: "1.6.20", versionCode: 120, apkUrl: "/releases/tavrin.apk" };
  writeFileSync(join(releases, "latest.json"), JSON.stringify(next));
  clinic.platform.settings.releasesFolder = releases;
  // While an earlier check still runs, coming back begins none.
  await expect.poll(() => comeBack().then(() => banner.isVisible())).toBe(true);
  await expect(banner).toContainText("1.6.20");
});
