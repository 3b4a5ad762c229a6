// The owner has two windows of the desktop app open while archives are prepared, downloaded and sent back.
import { readdir } from "node:fs/promises";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { downloadOf, startDownload } from "./archives.ts";
import { expect, openAs, test } from "./clinic.ts";

const EXPORTS = "/api/staff/exports";

test("the key that was just kept opens what is downloaded: no window offers an older archive meanwhile", async ({
  page,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  // Started on the context and not on the page, so that the second window is part of the desktop
  // app too.
  await startDesktop(page.context(), disk);
  const order = { scope: "full", format: "v4" };
  // An older archive exists before either window opens, and so both begin by offering it for
  // download.
  const { id: olderId } = await clinic.ask("owner", "POST", "/exports", order);
  await clinic.ask("owner", "POST", `/exports/${olderId}/resolve`);

  await openAs(page, "owner", "/app");
  const other = await page.context().newPage();
  for (const window of [page, other]) {
    await window.goto("/app/datasec");
    await expect(window.locator("[data-ds-archive-start]")).toBeVisible();
  }
  // The first two posts below the exports fail with a 503. The new key has to be shown all the
  // same.
  await clinic.rule({ method: "POST", path: `${EXPORTS}/*`, status: 503, times: 2 });
  await page.locator("[data-ds-archive-again]").click();
  const reveal = page.getByRole("dialog", { name: "مفتاح الاستعادة" });
  await expect(reveal).toBeVisible();
  // The window that did nothing must learn of the newer order and withdraw its download. Otherwise
  // the owner could fetch the older archive there and keep it with a key that belongs to the newer
  // one.
  await expect(other.getByText("طُلب أرشيف أحدث")).toBeVisible();
  await expect(other.locator("[data-ds-archive-start]")).toBeHidden();
  await reveal.getByRole("checkbox").check();
  await reveal.getByRole("button", { name: "متابعة" }).click();
  await expect(page.getByText("طُلب أرشيف أحدث")).toBeVisible();

  await startDownload(page);
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "done");
  // The list begins with the newest archive.
  const [newest] = await clinic.ask("owner", "GET", "/exports");
  expect(newest.id).not.toBe(olderId);
  // The disk holds a single folder, named after the new archive, so the older one wasn't
  // downloaded on the side.
  expect(await readdir(disk)).toEqual([`clinic-archive-${newest.id}`]);
});

test("an import that another one has ended says so when the network is back", async ({
  page,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  const host = await startDesktop(page.context(), disk);
  const { id } = await clinic.ask("owner", "POST", "/exports", { scope: "full", format: "v4" });
  await clinic.ask("owner", "POST", `/exports/${id}/resolve`);
  await openAs(page, "owner", "/app/datasec");
  await startDownload(page);
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "done");

  // The archive that was just downloaded serves as the folder that the owner picks for the import.
  host.chosenFolder = join(disk, `clinic-archive-${id}`);
  let isCut = true;
  // Cuts off the uploads of this window alone, as the other page has no such route. The flag is
  // read at each request, so clearing it later lets the next attempt through without removing the
  // route.
  await page.route("**/v4-stage", (route) =>
    isCut && route.request().method() === "PUT" ? route.abort("internetdisconnected") : route.continue(),
  );
  const importIn = async (window: typeof page) => {
    await window.locator("[data-ds-recovery-src=folder]").click();
    await expect(window.locator("[data-ds-import-one]")).toBeVisible();
    await window.locator("[data-ds-import-pick]").click();
  };
  await importIn(page);
  const state = page.locator("[data-ds-import-state]");
  // The first import has to be stuck before the second window starts, or it might finish by
  // itself.
  await expect(state).toContainText("بانتظار عودة الاتصال");

  const other = await page.context().newPage();
  await other.goto("/app/datasec");
  await importIn(other);
  await expect(other.getByText("تم استلام الأرشيف والتحقق منه.")).toBeVisible();
  // Once its line is back, the first window must tell that another import ended this one.
  isCut = false;
  await expect(page.getByText("أنهى استيرادٌ آخر هذا الاستيراد")).toBeVisible();
});
