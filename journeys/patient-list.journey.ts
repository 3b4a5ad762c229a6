// A receptionist filters a long list of patients, opens one far down, and comes back to the same place.
import type { Page } from "@playwright/test";
import { type Clinic, expect, openAs, test } from "./clinic.ts";

const DESK = { width: 1280, height: 800 };
const PHONE = { width: 390, height: 844 };

/** 130 patients with braces who came in March, and one who came later; two sections with a filter each. */
async function manyPatients(clinic: Clinic): Promise<void> {
  // Renamed because the parameter is called clinic too. The rows go straight into the store and
  // need the clinic's id from the session.
  const { clinic: here } = await clinic.ask("dentist", "GET", "/session");
  // The creation times rise with the number by a minute each: number 1 comes at 06:01 UTC on 2
  // March and number 130 at 08:10, since minutes above 59 run over into hours. Number 131 falls in
  // April, so the filter for March has exactly one of them to leave out.
  for (let n = 1; n <= 131; n++) {
    clinic.platform.store.insert("patients", {
      ...{ id: `many-${n}`, clinicId: here.id, fullName: `Patient ${n}`, fullNameAr: `مراجع رقم ${n}` },
      ...{ sex: n % 2 ? "male" : "female", dentalConditionCategory: "Braces", mobilePhone: "07701234567" },
      createdAt: n > 130 ? "2025-04-02T09:00:00.000Z" : new Date(Date.UTC(2025, 2, 2, 6, n)).toISOString(),
    });
  }
  const sections = [
    { label: "Orthodontics", labelAr: "تقويم" },
    { label: "Endodontics", labelAr: "علاج الجذور" },
  ];
  const saved = await clinic.ask("dentist", "PUT", "/patient-filter-sections", { sections });
  // The keys are given by the clinic and come back in the order in which the sections were sent. A
  // filter needs one to belong to its section.
  const [ortho, endo] = saved.sections.map(({ key }: { key: string }) => key);
  // The keyword is in small letters and the patients' category is "Braces", so the match must not
  // depend on case.
  const braces = { label: "أقواس", keywords: ["braces"], sectionKey: ortho };
  await clinic.ask("dentist", "POST", "/patient-filters", braces);
  await clinic.ask("dentist", "POST", "/patient-filters", {
    ...{ label: "حشوة عصب", keywords: ["root"], sectionKey: endo },
  });
}

const rows = (page: Page) => page.locator("[data-role=profiles-list] button");
const pressed = (page: Page) => page.locator("[data-role^=profiles-] [aria-pressed=true]");

/** Scrolls until the list has grown down to this patient. */
async function scrollToFar(page: Page) {
  // With the newest first and only March shown, number 130 is row 1 and number 20 is row 111, far
  // below what a first screen holds.
  const far = page.locator("[data-patient-id=many-20]");
  // Each round brings the last row into view, which makes the list grow, and then looks for the
  // patient for just 100 ms so that the next round follows soon.
  await expect(async () => {
    await rows(page).last().scrollIntoViewIfNeeded();
    await expect(far).toBeVisible({ timeout: 100 });
  }).toPass();
  return far;
}

for (const [name, viewport] of Object.entries({ desk: DESK, phone: PHONE })) {
  test(`on a ${name} the list has the same filters, rows and position after a look at a patient`, async ({
    page,
    clinic,
  }) => {
    await manyPatients(clinic);
    await page.setViewportSize(viewport);
    await openAs(page, "dentist", "/app");
    await page.goto("/app/profiles");
    await page.getByRole("button", { name: "القسم الرئيسي: تقويم" }).click();
    await page.getByRole("button", { name: "أقواس" }).click();
    await page.getByRole("button", { name: "شهر" }).click();
    // The button for the month carries the same label, so the locator is narrowed to the input.
    await page.getByLabel("شهر", { exact: true }).and(page.locator("input")).fill("2025-03");
    // Number 130 on top shows that the month has taken effect, as number 131 would stand before it
    // otherwise.
    await expect(rows(page).first()).toContainText("مراجع رقم 130");

    const far = await scrollToFar(page);
    // Brings the row fully into view before its position is measured. A click scrolls to a row
    // that isn't, and that would move the list.
    await far.scrollIntoViewIfNeeded();
    // The pressed buttons are compared in the order of the page: section, month, filter. The row's
    // distance from the top must be the same to the pixel, and polling gives the page time to get
    // there.
    const isAsLeft = async (top: number | undefined) => {
      await expect(pressed(page)).toHaveText(["تقويم", "شهر", "أقواس"]);
      await expect(rows(page)).toHaveCount(130);
      await expect.poll(async () => (await far.boundingBox())?.y).toBe(top);
    };
    const top = (await far.boundingBox())?.y;
    // The browser's way back and the app's own button must both restore the list. The second round
    // starts from the list that the first one restored.
    for (const goBack of [() => page.goBack(), () => page.locator("[data-role=app-back]").click()]) {
      await far.click();
      await expect(page).toHaveURL(`${clinic.url}/app/profiles?id=many-20`);
      // The list is gone while the patient is open, so it has to be built again on return.
      await expect(rows(page)).toHaveCount(0);
      await goBack();
      await isAsLeft(top);
      // The list has been read again, and nothing has moved.
      await page.waitForLoadState("networkidle");
      await isAsLeft(top);
    }
    await page.goBack(); // not to a file that was closed
    // One step back from the list reaches the page before it, so neither round has left extra
    // entries in the history.
    await expect(page).toHaveURL(`${clinic.url}/app`);
  });
}

test("the list still shows the patient when the phone was turned meanwhile", async ({ page, clinic }) => {
  await manyPatients(clinic);
  await page.setViewportSize(PHONE);
  await openAs(page, "dentist", "/app/profiles");
  const far = await scrollToFar(page);
  await far.click();
  await expect(page).toHaveURL(/id=many-20/);
  // Width and height change places, from 390 × 844 to 844 × 390. Rows sit elsewhere then, so the
  // test asks only that the patient is in view and not for the same position.
  await page.setViewportSize({ width: PHONE.height, height: PHONE.width });
  await page.goBack();
  await expect(far).toBeInViewport();
});

test("a receptionist finds and opens patients by keyboard alone", async ({ page, clinic }) => {
  await openAs(page, "reception", "/app/profiles");
  await expect(page.getByRole("searchbox")).toBeFocused();
  await expect(rows(page).first()).toBeVisible();

  // Enter comes before the answer
  await clinic.rule({ path: "/api/staff/patients", delayMs: 1500, times: 1 });
  await page.keyboard.type("هبة وليد");
  // The answer is held back for 1.5 seconds, so older rows may still be shown. Enter must wait for
  // the result of the typed name and not open the row that happens to be first.
  await page.keyboard.press("Enter");
  await expect(page.getByRole("heading", { name: "هبة وليد لطيف" })).toBeFocused();

  await page.goBack();
  await expect(page.getByRole("button", { name: "هبة وليد لطيف" })).toBeFocused();
  // The focus is on a row, yet the typing must reach the search box, and the box must then hold
  // these digits alone.
  await page.keyboard.type("5550104");
  await expect(page.getByRole("searchbox")).toHaveValue("5550104");
  // The arrow leads from the search box into the results, and Enter then opens the focused row.
  await page.keyboard.press("ArrowDown");
  await expect(page.getByRole("button", { name: "مصطفى قاسم هادي" })).toBeFocused();
  await page.keyboard.press("Enter");
  await expect(page.getByRole("heading", { name: "مصطفى قاسم هادي" })).toBeFocused();
});
