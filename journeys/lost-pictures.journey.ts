// The owner keeps the clinic's archive on a disk that has since damaged one picture and lost another.
import { createHash } from "node:crypto";
import { readFile, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { demoFiles } from "../platform/seed/patient-files.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { downloadOf, startDownload } from "./archives.ts";
import { expect, openAs, test } from "./clinic.ts";

test("a clinic comes back from an archive with lost pictures, and its owner reads whose they are", async ({
  page,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  const host = await startDesktop(page, disk);
  // The id names the archive's folder on the disk and the recovery key opens it at the end, so
  // both are kept from this one answer.
  const { id, recoveryKey } = await clinic.ask("owner", "POST", "/exports", { scope: "full", format: "v4" });
  await clinic.ask("owner", "POST", `/exports/${id}/resolve`);
  await openAs(page, "owner", "/app/datasec");
  await startDownload(page);
  // The files are damaged only once the download is done, as a file still to be written could undo
  // the damage.
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "done");

  const folder = join(disk, `clinic-archive-${id}`);
  // Objects in the archive are named by the SHA-256 of their content. Hashing the seed's picture
  // therefore gives the path of its copy without reading any index.
  const objectOf = async ({ name }: { name: string }) => {
    const picture = await readFile(new URL(`../platform/seed/files/${name}`, import.meta.url));
    return join(folder, "objects", createHash("sha256").update(picture).digest("hex"));
  };
  // One object stays in place with content that no longer fits its name, the other is gone. Both
  // must end up among the two reported as lost.
  await writeFile(await objectOf(demoFiles.saraXrayReport), "overwritten");
  await rm(await objectOf(demoFiles.mustafaPanorama));
  const { store, files } = clinic.platform;
  // The clinic's own copies go too, so a picture that is there after the recovery can only have
  // come from the archive.
  for (const { key } of store.all<{ key: string }>("select key from uploads")) files.remove(key);

  // The folder has to be set before the pick button is pressed, because the desktop double answers
  // with it.
  host.chosenFolder = folder;
  await page.locator("[data-ds-recovery-src=folder]").click();
  await page.locator("[data-ds-import-pick]").click();
  await expect(page.getByText("تم استلام الأرشيف والتحقق منه.")).toBeVisible();
  await expect(page.locator("[data-ds-import-lost]")).toContainText("ملفان مفقودان أو تالفان");
  await page.getByRole("textbox", { name: "مفتاح الاستعادة" }).fill(recoveryKey);
  await page.locator("[data-ds-recovery-start]").click();
  await expect(page.getByText("عادت عيادتك.")).toBeVisible();
  const lost = page.locator("[data-ds-recovery-lost]");
  await expect(lost.getByRole("listitem")).toHaveCount(2);
  // Two items in all and one visible item for each name mean that each patient is named once.
  for (const { fullNameAr } of [demoPatients.sara, demoPatients.mustafa]) {
    await expect(lost.getByRole("listitem").filter({ hasText: fullNameAr })).toBeVisible();
  }
  // This picture belongs to a patient who also lost one, which shows that the loss of one file
  // does not take the others with it.
  const picture = await page.request.get(`/api/staff/media/${demoFiles.saraNow.id}/file`);
  expect(picture.status()).toBe(200);
});
