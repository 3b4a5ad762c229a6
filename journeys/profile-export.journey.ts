// The dentist hands a patient's profile to a colleague, without what that colleague need not know.
import { readFile } from "node:fs/promises";
import { readDocx } from "../platform/core/documents/documents-fixture.ts";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, openAs, test } from "./clinic.ts";

test("a profile is exported without its visits", async ({ page }) => {
  await openAs(page, "dentist", `/app/profiles?id=${demoPatients.sara.id}`);
  await page.getByTitle("تصدير الملف (Word)").click();
  const dialog = page.getByRole("dialog", { name: "تصدير ملف المريض" });
  await dialog.getByRole("checkbox", { name: "الزيارات" }).uncheck();
  await dialog.getByRole("checkbox", { name: "ألبوم الوسائط" }).check();
  // The wait begins before the press and is awaited after it; otherwise a download that starts
  // quickly could be missed.
  const begun = page.waitForEvent("download");
  await dialog.getByRole("button", { name: "إنشاء الملف" }).click();
  const file = await begun;
  expect(file.suggestedFilename()).toBe(`Patient profile ${demoPatients.sara.fullName}.docx`);
  await expect(page.getByText("الملف جاهز.")).toBeVisible();
  await expect(dialog).toBeHidden();

  const lines = readDocx(await readFile(await file.path()));
  const titles = [
    ...["التاريخ المرضي والفحص", "سجلّات التخصّص", "سجل الإجراءات", "السجل المالي", "الإرشادات والوصفات"],
    ...["الملاحظات والاستفسارات", "الخطة العلاجية والملخّص", "ألبوم الوسائط"],
  ];
  // The title of the visits is among those looked for, so a part with visits would add a line and
  // break the equality, which also fixes the order of the others.
  expect(lines.filter((line) => [...titles, "الزيارات"].includes(line))).toEqual(titles);
  // Leaving out the visits doesn't take away the line about the first one.
  expect(lines).toContainEqual(expect.stringMatching(/^أول زيارة · /));
});
