// The owner and the dentists look at the clinic's figures for the months and filters that they choose.
import { DEFAULT_CLINIC_TZ, dayKeyInTz } from "../src/data/tables/clinic-days.ts";
import { expect, openAs, test } from "./clinic.ts";

const BUNDLE = "/api/staff/analytics/bundle";

test("months that don't follow one another are one question, and the last of several quick choices is shown", async ({
  page,
  clinic,
}) => {
  // Last year, by the clinic's own calendar. January and March of that year are over whatever
  // today's date is, so both can be chosen.
  const year = Number(dayKeyInTz(Date.now(), DEFAULT_CLINIC_TZ).slice(0, 4)) - 1;
  await openAs(page, "dentist", "/app/analytics");
  const months = page.locator("[data-anx-x]");
  await expect(months).toHaveCount(6);
  await expect(page.locator("[data-anx-seg-count='1']")).toBeVisible();
  // The log of requests also holds those from opening the page. Slicing from this count leaves the
  // ones that the choice below causes.
  const before = (await clinic.requests(BUNDLE)).length;

  await page.getByRole("button", { name: "الأشهر" }).click();
  // March is picked before January, yet the request must name January first. %2C is the encoded
  // comma between them.
  for (const month of ["03", "01"]) await page.locator(`[data-an-month="${year}-${month}"]`).click();
  await page.getByRole("button", { name: "تطبيق" }).click();
  await expect(page.getByRole("button", { name: "شهران" })).toBeVisible();
  // The chart's line breaks between them.
  await expect(page.locator("[data-anx-seg-count='2']")).toBeVisible();
  const asked = (await clinic.requests(BUNDLE)).slice(before).map(({ path }) => path);
  expect(asked).toEqual([`${BUNDLE}?months=${year}-01%2C${year}-03&procdrug=all&chief=all`]);

  // Holds back one answer for 1.5 seconds. The twelve-month question takes it, so its answer comes
  // in after the three-month one.
  await clinic.rule({ path: BUNDLE, times: 1, delayMs: 1500 });
  const late = page.waitForResponse((response) => response.url().includes("range=12m"));
  await page.getByRole("button", { name: "١٢ شهراً" }).click();
  await page.getByRole("button", { name: "٣ أشهر" }).click();
  await expect(months).toHaveCount(3);
  // Waits until the late answer has arrived in full. Without this, the last check could pass
  // before that answer had its chance to bring back twelve months.
  await (await late).finished();
  // The next answer is shown after the late one was dropped.
  await page.getByRole("combobox", { name: "الطبيب" }).selectOption("shared");
  await expect(page.getByRole("button", { name: "مسح الفلاتر" })).toBeVisible();
  await expect(months).toHaveCount(3);
});
