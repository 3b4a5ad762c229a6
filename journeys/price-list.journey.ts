// The owner keeps the price list of drugs and materials.
import type { Page } from "@playwright/test";
import { demoPrices } from "../platform/seed/billable-items.ts";
import { type Clinic, expect, keepSignedIn, openAs, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { patientWhoOwes } from "./records.ts";
import { openSettings } from "./settings.ts";

const { amoxicillin, ibuprofen, mouthwash, nightGuardCase } = demoPrices;

/**
 * `hasText` matches a part of the row's text, so a name used here must not occur in another row.
 */
const rowOf = (page: Page, name: string) => page.locator("[data-role=bill-catalog-row]", { hasText: name });

/**
 * Waits for a row that is known to be there, because `namesOf` takes what it finds at once and
 * could otherwise read a list that isn't loaded yet.
 */
async function openPrices(page: Page): Promise<void> {
  await openSettings(page, "billing");
  await expect(rowOf(page, amoxicillin.nameAr)).toBeVisible();
}

const namesOf = (page: Page) => page.locator("[data-role=bill-catalog-row] strong").allTextContents();

async function storedNames(clinic: Clinic): Promise<string[]> {
  const { items } = await clinic.ask("reception", "GET", "/billable-items");
  return items.map(({ nameAr }: { nameAr: string }) => nameAr);
}

async function addItem(page: Page, name: string, price: string): Promise<void> {
  await page.getByRole("button", { name: "+ إضافة بند" }).click();
  await page.getByLabel("الاسم · العربية").fill(name);
  // Typed key by key, so the field handles the Arabic digits one at a time, as it does for a
  // person.
  await page.getByLabel("سعر الوحدة (د.ع)").pressSequentially(price);
  await page.getByRole("button", { name: "إنشاء البند" }).click();
  await expect(rowOf(page, name)).toBeVisible();
}

test("prices, their order and what was archived are there after a reload", async ({ page, clinic }) => {
  await keepSignedIn(page, "owner");
  await openPrices(page);
  await addItem(page, "معجون للثة", "٢٥٠٠");
  await addItem(page, "فرشاة تقويم", "");
  // New items go to the end, so one press puts the second above the first and turns round the last
  // two names. The store is polled because the new order reaches it some time after the press.
  await rowOf(page, "فرشاة تقويم").getByRole("button", { name: "أعلى" }).click();
  await expect.poll(async () => (await storedNames(clinic)).slice(-2)).toEqual(["فرشاة تقويم", "معجون للثة"]);
  await rowOf(page, mouthwash.nameAr).getByRole("button", { name: "أرشفة" }).click();
  await page.getByRole("button", { name: "نعم، أرشِف" }).click();
  await expect(page.getByText("تمت أرشفة البند")).toBeVisible();

  await openPrices(page);
  // Typed as ٢٥٠٠, it comes back with a thousands separator and the currency.
  await expect(rowOf(page, "معجون للثة")).toContainText("٢٬٥٠٠ د.ع");
  await expect(rowOf(page, "فرشاة تقويم")).toContainText("لم يُسعَّر بعد");
  await expect(rowOf(page, mouthwash.nameAr)).toHaveCount(0);
  expect((await namesOf(page)).slice(-2)).toEqual(["فرشاة تقويم", "معجون للثة"]);
  // One of the two is the mouthwash from above; the other was archived before the test began.
  await page.getByRole("button", { name: "المؤرشفة (2)" }).click();
  await expect(page.locator("[data-role=bill-catalog-archived-row]")).toContainText([mouthwash.nameAr, ""]);
});

test("an item moves as a whole although the second of its two requests is lost", async ({ page, clinic }) => {
  await keepSignedIn(page, "owner");
  await openPrices(page);
  const up = rowOf(page, ibuprofen.nameAr).getByRole("button", { name: "أعلى" });
  // A move swaps two neighbours, with a request for each. The first one for amoxicillin is dropped
  // before it takes effect, so the stored order comes out right only if the app makes up for it.
  await clinic.rule({
    method: "PATCH",
    path: `/api/staff/billable-items/${amoxicillin.id}`,
    times: 1,
    drop: "before",
  });
  await up.click();
  // The row changes its place, but the focus has to stay on its button, also at the top of the
  // list.
  await expect(up).toBeFocused();
  const moved = [ibuprofen.nameAr, amoxicillin.nameAr];
  await expect.poll(async () => (await storedNames(clinic)).slice(0, 2)).toEqual(moved);
  await openPrices(page);
  expect((await namesOf(page)).slice(0, 2)).toEqual(moved);
});

test("a material is billed with its price from the list, also without a network", async ({
  page,
  context,
  clinic,
}) => {
  const { id, visitId } = await patientWhoOwes(clinic, "هدى سالم");
  await openAs(page, "reception", `/app/profiles?id=${id}&section=billing`);
  // After the reload without a network the page has only what was kept, so all three reads must be
  // there first.
  for (const read of ["getMx", "getVisits", "getPriceList"]) await isKept(page, read);

  await cutNetwork(context);
  await page.reload();
  await page.getByRole("button", { name: "تعديل", exact: true }).click();
  await page.getByRole("button", { name: "+ إضافة دواء" }).click();
  await page.getByRole("combobox", { name: "الدواء المصروف" }).pressSequentially("علب");
  await page.getByRole("option", { name: nightGuardCase.nameAr }).click();
  await expect(page.getByRole("textbox", { name: "السعر" })).toHaveValue("3");
  await page.getByRole("button", { name: "تم" }).click();
  // The price field counts thousands: 3 for the case on top of 50 from before makes ٥٣ ألف.
  await expect(page.getByTestId("mx-grand")).toHaveText("٥٣ ألف د.ع");

  await joinNetwork(context);
  await expect(syncChip(page)).toBeHidden(SENT_BY);
  const ledger = await clinic.ask("reception", "GET", `/patients/${id}/mx`);
  // The stored cost has the same unit as the field, 3 and not 3000.
  expect(ledger[visitId].drugs).toMatchObject([{ name: nightGuardCase.nameAr, cost: 3 }]);
});
