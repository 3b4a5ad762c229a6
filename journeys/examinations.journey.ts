// Dentists write what they find into a patient's examinations.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, type Person, signIn, test } from "./clinic.ts";

const { id } = demoPatients.sara;

async function openExaminations(page: Page, person: Person): Promise<void> {
  await signIn(page, person);
  await page.goto(`/app/profiles?id=${id}`);
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
}

const openSection = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

async function write(page: Page, field: string, text: string): Promise<void> {
  await page.getByRole("button", { name: `تعديل: ${field}` }).click();
  await page.getByRole("textbox", { name: field }).fill(text);
}

const save = (page: Page) => page.getByRole("button", { name: "حفظ" }).click();

test("two dentists write into the same chart, and both findings are there", async ({
  page,
  browser,
  clinic,
}) => {
  const colleague = await (await browser.newContext({ baseURL: clinic.url })).newPage();
  await colleague.addInitScript(() =>
    Object.assign(localStorage, { tvr_push_prompt_decision: "shown", dc_theme_seen: "1" }),
  );
  await Promise.all([openExaminations(page, "dentist"), openExaminations(colleague, "owner")]);
  await openSection(page, "تقويم الأسنان");
  await colleague.getByRole("button", { name: "الأقسام", exact: true }).click();
  await colleague.getByRole("button", { name: "أمراض اللثة" }).click();
  await expect(colleague.getByRole("button", { name: "تعديل: الانحسار اللثوي" })).toBeVisible();

  await write(page, "البروز الأفقي", "7 mm");
  await save(page);
  await expect(page.getByText("تم الحفظ")).toBeVisible();
  await write(colleague, "الانحسار اللثوي", "41: 2 mm");
  await save(colleague);
  await expect(colleague.getByText("تم الحفظ")).toBeVisible();

  const { specialty } = await clinic.ask("dentist", "GET", `/patients/${id}/baseline`);
  expect([specialty.ortho.overjet, specialty.perio.recession]).toEqual(["7 mm", "41: 2 mm"]);
  await colleague.context().close();
});

test("a late answer closes the field that it is about, not the next one", async ({ page, clinic }) => {
  await openExaminations(page, "dentist");
  await openSection(page, "تقويم الأسنان");
  await clinic.rule({ path: `/api/staff/patients/${id}/baseline`, delayMs: 2000 });
  await write(page, "البروز الأفقي", "7 mm");
  await save(page);
  await write(page, "العضّة العمودية", "50 %");
  await expect(page.getByText("تم الحفظ")).toBeVisible();
  await expect(page.getByRole("button", { name: "تعديل: البروز الأفقي" })).toHaveText("7 mm");
  await expect(page.getByRole("textbox", { name: "العضّة العمودية" })).toHaveValue("50 %");
});
