// The owner and the dentists look at the clinic's figures for the months and filters that they choose.
import type { Page } from "@playwright/test";
import { type Clinic, expect, signIn, test } from "./clinic.ts";

const openFigures = async (page: Page, person: "owner" | "dentist") => {
  await signIn(page, person);
  await page.goto("/app/analytics");
  await expect(page.getByRole("heading", { name: "أداء العيادة" })).toBeVisible();
};

/** The questions that were asked since the last call. */
function questionsOf(clinic: Clinic): () => Promise<string[]> {
  let seen = 0;
  return async () => {
    const log = await clinic.requests("/api/staff/analytics/bundle");
    const fresh = log.slice(seen).map(({ path }) => path.split("?")[1] ?? "");
    seen = log.length;
    return fresh;
  };
}

test("two months that don't follow one another are one question, and the chart's line breaks between them", async ({
  page,
  clinic,
}) => {
  const year = new Date().getFullYear() - 1;
  await openFigures(page, "owner");
  await expect(page.locator("[data-anx-seg-count='1']")).toBeVisible();
  const questions = questionsOf(clinic);
  await questions();

  await page.getByRole("button", { name: "الأشهر" }).click();
  for (const month of ["03", "01"]) await page.locator(`[data-an-month="${year}-${month}"]`).click();
  await page.getByRole("button", { name: "تطبيق" }).click();
  await expect(page.getByRole("button", { name: "شهران" })).toBeVisible();
  await expect(page.locator("[data-anx-seg-count='2']")).toBeVisible();
  expect(await questions()).toEqual([`months=${year}-01%2C${year}-03&procdrug=all&chief=all`]);
});

test("the second of two quick choices is shown, also when the first one is answered last", async ({
  page,
  clinic,
}) => {
  await openFigures(page, "dentist");
  const months = page.locator("[data-anx-x]");
  await expect(months).toHaveCount(6);
  const bundle = "/api/staff/analytics/bundle";
  await clinic.rule({ path: bundle, times: 1, delayMs: 1500 });
  const late = page.waitForResponse((response) => response.url().includes("range=12m"));
  await page.getByRole("button", { name: "١٢ شهراً" }).click();
  await page.getByRole("button", { name: "٣ أشهر" }).click();
  await expect(months).toHaveCount(3);
  await (await late).finished();
  // The next answer is shown after the late one was dropped.
  await page.getByRole("combobox", { name: "الطبيب" }).selectOption("shared");
  await expect(page.getByRole("button", { name: "مسح الفلاتر" })).toBeVisible();
  await expect(months).toHaveCount(3);
});

test("a receptionist is refused, and nothing is asked for them", async ({ page, clinic }) => {
  await signIn(page, "reception");
  await page.goto("/app/analytics");
  await expect(page.getByText("لا صلاحية لهذه الشاشة.")).toBeVisible();
  expect(await clinic.requests("/api/staff/analytics")).toEqual([]);
});
