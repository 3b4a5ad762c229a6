// A dentist charts teeth with a phone in one hand.
import type { Page } from "@playwright/test";
import { demoPatients } from "../platform/seed/patients.ts";
import { type Clinic, expect, openAs, signOut, test } from "./clinic.ts";
import { writesOf } from "./network.ts";
import { tooth } from "./records.ts";

// `tap()` throws in a context without touch.
test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

const { id } = demoPatients.mustafa; // of whom only tooth 48 is charted

/**
 * Exact, because Playwright otherwise also accepts names that merely contain the text.
 */
const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).tap();

/**
 * Gives a list, which is empty for a tooth without a record. Matching it against a list of one
 * therefore also proves that there is no second record.
 */
async function toothOnServer(clinic: Clinic, number: string) {
  const { teeth } = await clinic.ask("dentist", "GET", `/patients/${id}/teeth`);
  return teeth.filter((record: { tooth: string }) => record.tooth === number);
}

test("a note and a status are one record; of several teeth the unsaved one is named; a sign-out waits for them", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/profiles?id=${id}&section=sp:chart`);
  await press(page, "تعديل");
  // Marks where the requests stand now, so that loading the chart doesn't count among the writes.
  // The note and the status together must make a single PUT.
  const before = (await clinic.requests("/api/staff/")).length;
  await tooth(page, "16").tap();
  await page.getByRole("textbox", { name: "ملاحظة السن" }).fill("ألم عند العض");
  await press(page, "مشكلة");
  await expect(page.getByText("تم الحفظ")).toBeVisible();
  await press(page, "إغلاق");
  expect(await writesOf(clinic, before)).toEqual([`PUT /patients/${id}/teeth/16 200`]);
  expect(await toothOnServer(clinic, "16")).toMatchObject([{ status: "problem", note: "ألم عند العض" }]);

  const sixteen = { method: "PUT", path: `/api/staff/patients/${id}/teeth/16` };
  // Tooth 16 alone is refused. Teeth 11 and 26 get through, hence "2 من 3" in the alert.
  await clinic.rule({ ...sixteen, status: 500 });
  await press(page, "تحديد عدة أسنان");
  for (const number of ["11", "16", "26"]) await tooth(page, number).tap();
  await press(page, "سليم");
  await expect(page.getByRole("alert")).toHaveText("2 من 3 حُفظا — فشل: 16");
  // The failed tooth stays selected and the saved ones don't. The next step relies on this:
  // tapping 36 and 46 adds them to 16, so three teeth get the new status.
  await expect(page.locator("[data-tooth][aria-pressed=true]")).toHaveCount(1);
  await expect(tooth(page, "16")).toHaveAttribute("aria-pressed", "true");
  await expect(tooth(page, "11")).toHaveAccessibleName("السن 11 — سليم");

  await clinic.rule({ ...sixteen, times: 0 });
  // Each write now takes at least 700 ms, so the sign-out comes while they are under way. Reaching
  // `/go` must mean that they are stored.
  await clinic.rule({ method: "PUT", path: `/api/staff/patients/${id}/teeth/*`, delayMs: 700 });
  for (const number of ["36", "46"]) await tooth(page, number).tap();
  await press(page, "تحت المراقبة");
  await signOut(page);
  await expect(page).toHaveURL(`${clinic.url}/go`);
  for (const number of ["16", "36", "46"]) {
    expect(await toothOnServer(clinic, number)).toMatchObject([{ status: "watch" }]);
  }
});
