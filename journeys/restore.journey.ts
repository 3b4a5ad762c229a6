// The owner keeps the clinic's whole archive in a folder, over a bad line, and brings back from it what was lost.
import { createHash, randomBytes } from "node:crypto";
import { existsSync } from "node:fs";
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { putItem, putPatient, putVisit } from "../platform/records-fixture.ts";
import { demoFiles } from "../platform/seed/patient-files.ts";
import type { ArchiveManifest } from "../src/data/records/administration.ts";
import { recoveryKeyText } from "../src/data/tables/recovery-key.ts";
import { downloadOf, prepareArchive, startDownload } from "./archives.ts";
import { emailOf, enterPassword, expect, isIn, signIn, test } from "./clinic.ts";
import { choosePassword } from "./mailed-link.ts";
import { cutNetwork, everythingIsSent, joinNetwork, syncChip } from "./network.ts";
import { addNote, openBill, openByLink, openNotes, patientWhoOwes, pay, payments } from "./records.ts";
import { openSettings } from "./settings.ts";

/**
 * Puts the clinic's archive through loss and return, and checks both what comes back and what must
 * not be overwritten or sent twice. In the first two journeys the page saves the archive through a
 * desktop double into the test's output folder, and `chosenFolder` later hands that folder back
 * for the import. The first spoils single records, the second resets the whole platform. The third
 * restores on the server by the export's id, while a colleague's device is offline with unsent
 * work. What counts as lost or newer depends on whether it was written before or after the export.
 */
const { id: pictureId, patientId } = demoFiles.saraBefore;

const sha256 = (bytes: Buffer) => createHash("sha256").update(bytes).digest("hex");

test("an archive that was downloaded over a bad line brings a patient, a picture and a price back", async ({
  page,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  const host = await startDesktop(page, disk);
  const { id, recoveryKey } = await clinic.ask("owner", "POST", "/exports", { scope: "full", format: "v4" });
  await clinic.ask("owner", "POST", `/exports/${id}/resolve`);

  // The records arrive damaged once. After two files the network is gone.
  let isCut = true;
  // A member whose piece gave way to other requests is asked for again.
  const asked = new Set<string>();
  // Works as a flag. The spoiled answer isn't entered in `asked` or `arriving`, so the page's next
  // try for the records counts as the first.
  const damaged = new Set<string>();
  // The first three members get through, such as the records and two objects. One that was let in
  // stays let in, so that its further requests succeed even while the network is cut.
  const arriving = new Set<string>();
  await page.route(/\/download\/(data|objects)/, async (route) => {
    // Such as `data.ndjson` or `objects/` and a digest, which is also the file's path inside the
    // archive's folder.
    const member = route.request().url().split("/download/")[1] ?? "";
    if (member === "data.ndjson" && damaged.size === 0) {
      damaged.add(member);
      const response = await route.fetch();
      const body = await response.body();
      // Flips one bit and keeps the length, so that only the checksum can tell.
      body[100] = (body[100] ?? 0) ^ 1;
      return route.fulfill({ response, body });
    }
    asked.add(member);
    if (arriving.size < 3 || !isCut) arriving.add(member);
    return arriving.has(member) ? route.continue() : route.abort("internetdisconnected");
  });
  await signIn(page, "owner");
  await page.getByRole("button", { name: "حسابي" }).click();
  await page.locator("[data-account-datasec]").click();
  await startDownload(page);
  const progress = downloadOf(page);
  await expect(progress).toContainText("بانتظار عودة الاتصال");
  // A copy, because `arriving` grows again as soon as the network is back.
  const finished = [...arriving];
  const folder = join(disk, `clinic-archive-${id}`);
  // On a slow machine they may still be on their way.
  await expect.poll(() => finished.every((member) => existsSync(join(folder, member)))).toBe(true);
  // Not before the finished files are on the disk: until then one of them may still be asked for
  // again, and would wrongly count as downloaded twice.
  asked.clear();
  isCut = false;
  await expect(progress).toHaveAttribute("data-phase", "done");

  // Downloaded once more into the same folder, and canceled.
  await page.route(/\/download\/manifest/, () => {});
  // The route above never answers for the manifest, so this download can't finish before it is
  // canceled.
  await startDownload(page);
  await page.locator("[data-ds-archive-cancel]").click();
  await expect(progress).toContainText("ما كان في المجلد من قبل ما زال فيه");

  const digest = async (member: string) => sha256(await readFile(join(folder, member)));
  const manifest: ArchiveManifest = JSON.parse(await readFile(join(folder, "manifest.json"), "utf8"));
  // An object is named by the digest of its content but stored sealed, so its bytes are compared
  // with `sealedSha256`. As this reads the disk after the canceled download, it also shows that
  // the older files were left whole.
  const digests = new Map([
    ["data.ndjson", manifest.data.parts[0]?.sha256],
    ...manifest.objects.map((file) => [`objects/${file.sha256}`, file.sealedSha256] as const),
  ]);
  for (const [member, expected] of digests) expect(await digest(member)).toBe(expected);
  // After the cut just the missing members were fetched, in whatever order. With five members and
  // three finished, it would be the other two.
  expect([...asked].sort()).toEqual(
    [...digests.keys()].filter((member) => !finished.includes(member)).sort(),
  );

  // A digest if the picture is served, otherwise the status, so one helper can show it there, gone
  // and back. `page.request` shares the page's cookies and so asks as the owner.
  const picture = async () => {
    const answer = await page.request.get(`/api/staff/media/${pictureId}/file`);
    return answer.ok() ? sha256(await answer.body()) : answer.status();
  };
  const before = await picture();
  // Read before the price is changed, to compare the whole list after the restore.
  const { items } = await clinic.ask("owner", "GET", "/billable-items");
  const [item] = items;
  await clinic.ask("owner", "PATCH", `/billable-items/${item.id}`, { unitPriceIqd: 1 });
  await clinic.ask("owner", "DELETE", `/media/${pictureId}`);
  clinic.platform.store.run("update patients set archivedAt = createdAt where id = ?", patientId);
  expect(await picture()).toBe(404);

  host.chosenFolder = folder;
  await page.locator("[data-ds-recovery-src=folder]").click();
  await page.locator("[data-ds-import-pick]").click();
  await expect(page.getByText("تم استلام الأرشيف والتحقق منه.")).toBeVisible();
  const field = page.getByRole("textbox", { name: "مفتاح الاستعادة" });
  const restore = page.locator("[data-ds-recovery-start]");
  // Swaps the first two neighbouring characters that differ: AABC becomes ABAC. Swapping equal
  // ones would leave the key correct.
  await field.fill(recoveryKey.replace(/(\w)(?!\1)(\w)/, "$2$1"));
  await expect(page.getByText("في هذا المفتاح خطأ نسخ")).toBeVisible();
  await expect(restore).toBeDisabled();
  // Well formed, so it passes the check for copying mistakes and is refused only by the server,
  // with 422.
  await field.fill(recoveryKeyText(randomBytes(32)));
  await restore.click();
  await expect(page.getByText("ليس المفتاح الذي خُتم به هذا الأرشيف")).toBeVisible();
  await field.fill(recoveryKey);
  // Spoils two answers because the page tries a second time by itself: one click uses up both.
  await clinic.rule({ path: "/api/staff/import/v4", times: 2, status: 502, drop: "after" });
  await restore.click();
  await expect(page.getByText("ربما تمت الاستعادة رغم ذلك.")).toBeVisible();
  // Added between the unanswered restore and the next try, which must not lay the archive over
  // newer work.
  const since = putPatient(clinic.platform);
  await restore.click();
  await expect(page.getByText("عادت عيادتك.")).toBeVisible();
  expect(await clinic.ask("owner", "GET", `/patients/${since}`)).toMatchObject({ id: since });
  const restores = (await clinic.requests("/api/staff/import/v4")).filter(({ path }) => path.endsWith("/v4"));
  // The wrong key, two tries from one click, and the last click. The mistyped key never reached
  // the server.
  expect(restores.map(({ status }) => status)).toEqual([422, 502, 502, 200]);

  expect(await clinic.ask("owner", "GET", `/patients/${patientId}`)).toMatchObject({ id: patientId });
  expect((await clinic.ask("owner", "GET", "/billable-items")).items).toEqual(items);
  expect(await picture()).toBe(before);
});

test("a lost platform's clinic comes back on a new one with the saved key, and everybody is back at work", async ({
  page,
  browser,
  clinic,
}, info) => {
  const disk = info.outputPath("disk");
  const host = await startDesktop(page, disk);
  const noor = {
    email: "noor@clinic.example",
    password: "Harbour 34",
    role: "clinician",
    fullName: "نور عادل",
  };
  const { id: clinicianId } = await clinic.ask("owner", "POST", "/seats", noor);
  const patient = putPatient(clinic.platform, { fullName: "Layla Hasan", fullNameAr: "ليلى حسن" });
  const visit = putVisit(clinic.platform, patient, { clinicianId, chiefComplaint: "ألم في الضرس" });
  putItem(clinic.platform, visit);

  await signIn(page, "owner");
  await page.goto("/app/datasec");
  const key = await prepareArchive(page);
  await startDownload(page);
  await expect(downloadOf(page)).toHaveAttribute("data-phase", "done");
  // The page made this export itself, so its folder's name is read from the disk.
  const [folder = ""] = await readdir(disk);

  await page.request.post("/__test/reset", { data: {} });
  // The old session belongs to the clinic that was just reset.
  await page.context().clearCookies();
  await signIn(page, "owner");
  await page.goto("/app/datasec");
  host.chosenFolder = join(disk, folder);
  await page.locator("[data-ds-import-pick]").click();
  await page.getByRole("textbox", { name: "مفتاح الاستعادة" }).fill(key);
  await page.locator("[data-ds-recovery-start]").click();
  await expect(page.getByText("عادت عيادتك.")).toBeVisible();
  // Only Noor needs a new account. The receptionist signs in below as before.
  await expect(page.locator("[data-ds-signins-names]")).toHaveText(noor.fullName);

  // A page made from the browser has its own cookies, so the owner stays signed in on the other.
  const desk = await browser.newPage({ baseURL: clinic.url });
  await signIn(desk, "reception");
  await isIn(desk, "reception");
  await desk.close();

  await openSettings(page, "team");
  const seat = page.locator("[data-seat-row]", { hasText: noor.fullName });
  await seat.getByRole("button", { name: "منح حساب" }).click();
  await page.getByPlaceholder("بريده الإلكتروني").fill(noor.email);
  await page.getByRole("button", { name: "إرسال الدعوة" }).click();
  await expect(seat).toContainText(noor.email);

  const colleague = await browser.newPage({ baseURL: clinic.url });
  await choosePassword(colleague, clinic, "Lantern 56");
  await enterPassword(colleague, noor.email, "Lantern 56");
  await expect(colleague).toHaveURL(/\/app$/);
  // The id from before the reset still leads to the patient.
  await colleague.goto(`/app/profiles?id=${patient}`);
  await expect(colleague.getByRole("heading", { name: "ليلى حسن" })).toBeVisible();
  await colleague.close();
});

test("what a colleague saved on their device during a restore arrives once, or they are told that it can't", async ({
  page,
  context,
  clinic,
}) => {
  const owing = await patientWhoOwes(clinic, "نور عادل");
  const choice = { scope: "full", format: "v4" };
  const { id: jobId, recoveryKey } = await clinic.ask("owner", "POST", "/exports", choice);
  await clinic.ask("owner", "POST", `/exports/${jobId}/resolve`);
  // Created after the export, so the restore takes this patient away, while `owing` is in the
  // archive and stays.
  const later = await patientWhoOwes(clinic, "زينة فاضل");

  await signIn(page, "dentist");
  // Opened while there is still a network, so that the device has this file when the note is
  // written offline.
  await openNotes(page, later.id);
  await openBill(page, owing);
  await cutNetwork(context);
  await pay(page, 20_000);
  await expect(payments(page)).toContainText("بانتظار المزامنة");
  await openNotes(page, later.id);
  await addNote(page, "تفضّل المساء");
  // Goes to the server directly, so the browser's cut network doesn't hold it up.
  await clinic.ask("owner", "POST", "/import/v4", { jobId, recoveryKey });
  await joinNetwork(context);

  await openByLink(page, "/app");
  // The restore has ended the dentist's session. What waits on the device has to outlast signing
  // in again.
  await expect(page).toHaveURL(/\/login/);
  await enterPassword(page, emailOf("dentist"));
  await expect(page).toHaveURL(/\/app$/);
  await everythingIsSent(page);
  await syncChip(page).click();
  // The note's patient no longer exists, so it can't be delivered, and its text is shown here
  // instead of vanishing.
  await expect(page.getByRole("dialog", { name: "حالة المزامنة" })).toContainText("تفضّل المساء");
  const { invoices } = await clinic.ask("dentist", "GET", `/patients/${owing.id}/invoices`);
  // Arrays must match in length too: a payment that was sent twice would show as two entries and
  // 40,000.
  expect(invoices).toMatchObject([{ paidIqd: 20_000, payments: [{ amountIqd: 20_000 }] }]);
  // Their device still had this patient's file.
  await page.goto(`/app/profiles?id=${later.id}`);
  await expect(page.getByRole("heading", { name: "ملف المريض غير متاح" })).toBeVisible();
});
