/*
 * Moves and hides photos of a patient's series as the dentist, with the answers to the album's
 * writes held back, and compares the dentist's list with the preview of what the patient sees.
 * Both must have the new order, and the preview must lack the hidden photo.
 */
import { demoPatients } from "../platform/seed/patients.ts";
import { expect, openAs, test } from "./clinic.ts";

test("photos of a series that are moved and hidden on a slow network are what the patient sees", async ({
  page,
  clinic,
}) => {
  await openAs(page, "dentist", `/app/profiles?id=${demoPatients.sara.id}`);
  await page.getByRole("button", { name: "ألبوم الوسائط" }).click();
  const series = page.locator("[data-role=progress-series-panel]");
  const photo = (stage: string) => series.getByRole("listitem").filter({ hasText: stage });
  await photo("٦ أشهر").getByRole("button", { name: "إخفِ عن المريض" }).click();
  await expect(photo("٦ أشهر")).toContainText("مخفية عن المريض");
  await expect(photo("قبل")).toContainText("يراها المريض في المعرض");

  await clinic.rule({ method: "POST", path: "/api/staff/albums/*", delayMs: 1500 });
  // This photo starts in fourth place; this press and two by keyboard bring it to the front.
  await photo("الآن").getByRole("button", { name: "أبكر" }).click();
  // By keyboard all presses come before the first answer, on a busy machine too.
  for (const _ of [2, 3]) await page.keyboard.press("Enter");
  await expect(series.locator("li strong")).toHaveText(["الآن", "قبل", "٦ أشهر", "١١ شهراً"]);

  // The orders are still on their way when it opens.
  await series.getByRole("button", { name: "معاينة كما يراها المريض" }).click();
  const preview = page.getByRole("dialog", { name: "معاينة — ما يراه مريضك الآن" });
  await expect(preview.locator("[data-preview-series] strong")).toHaveText(["الآن", "قبل", "١١ شهراً"]);
  const albums = await clinic.requests("/api/staff/albums");
  // Three presses lead to only two POSTs, so not every press sends an order of its own.
  expect(albums.filter(({ method }) => method === "POST")).toHaveLength(2);
});
