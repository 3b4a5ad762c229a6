// A dentist charts teeth with a phone in one hand.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { type Clinic, expect, signIn, signOut, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, syncChip, writesOf } from "./network.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

const { id } = demoPatients.mustafa; // of whom only tooth 48 is charted

async function openTeeth(page: Page): Promise<void> {
  await signIn(page, "dentist");
  await page.goto(`/app/profiles?id=${id}`);
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
  await page.getByRole("button", { name: "مخطط الأسنان", exact: true }).click();
  await page.getByRole("button", { name: "تحرير", exact: true }).click();
}

const tooth = (page: Page, number: string) => page.getByRole("button", { name: `السن ${number} —` });
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).tap();

async function toothOnServer(clinic: Clinic, number: string) {
  const { teeth } = await clinic.ask("dentist", "GET", `/patients/${id}/teeth`);
  return teeth.filter((record: { tooth: string }) => record.tooth === number);
}

test("a note and a status are one record, and of several teeth the one that was not saved is named", async ({
  page,
  clinic,
}) => {
  await openTeeth(page);
  const before = (await clinic.requests("/api/staff/")).length;
  await tooth(page, "16").tap();
  await page.getByRole("textbox", { name: "ملاحظة السن" }).fill("ألم عند العض");
  await press(page, "مشكلة");
  await expect(page.getByText("✓ تم الحفظ")).toBeVisible();
  await press(page, "إغلاق");
  expect(await writesOf(clinic, before)).toEqual([`PUT /patients/${id}/teeth/16 200`]);
  expect(await toothOnServer(clinic, "16")).toMatchObject([{ status: "problem", note: "ألم عند العض" }]);

  await clinic.rule({ method: "PUT", path: `/api/staff/patients/${id}/teeth/16`, status: 500 });
  await press(page, "تحديد عدة أسنان");
  for (const number of ["11", "16", "26"]) await tooth(page, number).tap();
  await press(page, "سليم");
  await expect(page.getByRole("alert")).toHaveText("2 من 3 حُفظا — فشل: 16");
  await expect(page.locator("[data-tooth][aria-pressed=true]")).toHaveCount(1);
  await expect(tooth(page, "16")).toHaveAttribute("aria-pressed", "true");
  await expect(tooth(page, "11")).toHaveAccessibleName("السن 11 — سليم");
});

test("a tooth that is marked without a network reaches the clinic once", async ({
  page,
  context,
  clinic,
}) => {
  await openTeeth(page);
  await isKept(page, "getTeeth");
  await cutNetwork(context);
  await tooth(page, "36").tap();
  await press(page, "مشكلة");
  await expect(page.getByText("✓ تم الحفظ")).toBeVisible();
  await page.getByRole("textbox", { name: "ملاحظة السن" }).fill("كسر");
  await press(page, "إغلاق");
  await expect(tooth(page, "36")).toHaveAccessibleName("السن 36 — مشكلة: كسر");
  expect(await toothOnServer(clinic, "36")).toEqual([]);

  await joinNetwork(context);
  await expect(syncChip(page)).toBeHidden({ timeout: 90_000 });
  expect(await toothOnServer(clinic, "36")).toMatchObject([{ status: "problem", note: "كسر" }]);
});

test("a sign-out waits until all selected teeth are saved", async ({ page, clinic }) => {
  await openTeeth(page);
  await press(page, "تحديد عدة أسنان");
  for (const number of ["11", "16", "26"]) await tooth(page, number).tap();
  await clinic.rule({ method: "PUT", path: `/api/staff/patients/${id}/teeth/*`, delayMs: 700 });
  await press(page, "سليم");
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  for (const number of ["11", "16", "26"]) expect(await toothOnServer(clinic, number)).toHaveLength(1);
});
