// Changes that the server refused don't block anything, and are lost only when somebody discards them.
import { expect, test } from "./clinic.ts";
import { cutNetwork, joinNetwork } from "./network.ts";
import { addNote, attention, openFile, openRecords, patientWhoOwes } from "./records.ts";

test("notes that the server refused are copied, sent again and discarded", async ({
  page,
  context,
  clinic,
}) => {
  await context.grantPermissions(["clipboard-read", "clipboard-write"]);
  const { id } = await patientWhoOwes(clinic, "نور عادل");
  const notes = `/patients/${id}/annotations`;
  await openRecords(page, "dentist");
  await openFile(page, "نور عادل");
  await cutNetwork(context);
  await addNote(page, "يخاف من الإبرة");
  await addNote(page, "يفضّل المساء");
  await clinic.rule({ method: "POST", path: `/api/staff${notes}`, status: 422 });
  await joinNetwork(context);
  await expect(attention(page)).toBeVisible();

  await page.goto("/app/profiles");
  const chip = page.locator("[data-sync-chip]");
  const panel = page.getByRole("dialog", { name: "حالة المزامنة" });
  const entries = panel.getByRole("listitem");
  const press = (name: string) => entries.first().getByRole("button", { name }).click();
  await expect(chip).toHaveText("2 يحتاجان انتباهك");
  await chip.click();
  await expect(entries).toHaveCount(2);
  await expect(entries.first()).toContainText("رفض من الخادم · 422");

  // The newest one comes first.
  await press("نسخ النص");
  await expect(entries.first()).toContainText("نُسخ ✓");
  await press("تجاهل");
  await press("تأكيد الحذف؟");
  await expect(entries).toHaveCount(1);
  await clinic.rule({ method: "POST", path: `/api/staff${notes}`, times: 0 });
  await press("إعادة المحاولة");
  await expect(chip).toBeHidden();
  expect(await clinic.ask("dentist", "GET", notes)).toMatchObject([{ body: "يخاف من الإبرة" }]);

  await page.goto("/app/records");
  await openFile(page, "نور عادل");
  await page.getByLabel("ملاحظة جديدة").focus();
  await page.keyboard.press("ControlOrMeta+V");
  await expect(page.getByLabel("ملاحظة جديدة")).toHaveValue(/يفضّل المساء/);
});
