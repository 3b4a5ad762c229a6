// After many payments, refunds and discounts, the owner finds the same sums for a patient wherever they look.
import type { Locator } from "@playwright/test";
import { keepAccounts, sum } from "../platform/money-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";

/**
 * The British format groups by thousands with commas, as in 1,250,000 IQD. sumOf takes the same
 * commas and the IQD off again before it adds.
 */
const iqd = (amount: number) => `${amount.toLocaleString("en-GB")} IQD`;

/** What these amounts come to, without those below 0. */
const sumOf = async (amounts: Locator) =>
  sum((await amounts.allTextContents()).map((text) => Math.max(0, Number(text.replace(/,|IQD/g, "")))));

test("invoices, chart, billing desk and analytics say the same of what a patient has paid and owes", async ({
  page,
  clinic,
}) => {
  // keepAccounts makes its records through the clinic's own requests, sent as the owner, and
  // returns the sums to expect. Only the first account is compared here.
  const accounts = await keepAccounts((path, body) => clinic.ask("owner", "POST", path, body));
  const [{ id, fullName, chargedIqd, paidIqd, owedIqd }] = accounts as [(typeof accounts)[0]];
  await page.addInitScript(() => localStorage.setItem("dc_lang", "en"));
  await openAs(page, "owner", "/app/invoices");
  await page.getByRole("searchbox", { name: "Find a patient" }).fill(fullName);
  await expect(page.locator("[data-inv-total]")).toHaveText(iqd(chargedIqd));
  // allTextContents reads what is there at that moment and does not wait, so the three rows must
  // have arrived before the sums are taken.
  await expect(page.locator("[data-inv-row]")).toHaveCount(3);
  expect(await sumOf(page.locator("[data-inv-paid]"))).toBe(paidIqd);
  // A remainder below 0 counts as 0: 20,000 and -5,000 come to 20,000, so an invoice paid too far
  // does not lower what is owed on another.
  expect(await sumOf(page.locator("[data-inv-remaining]"))).toBe(owedIqd);

  // A locator is looked up anew at each use, so this one serves both pages visited below. It takes
  // the first match because an assertion on several would fail.
  const owed = page.getByRole("img", { name: `Outstanding balance: ${iqd(owedIqd)}` }).first();
  await page.goto(`/app/profiles?id=${id}&section=billing`);
  await expect(owed).toBeVisible();
  await page.goto(`/app/finance?id=${id}`);
  await expect(owed).toBeVisible();

  await page.goto("/app/analytics");
  await page.getByRole("combobox", { name: "Patient" }).fill(fullName);
  await page.getByRole("option", { name: fullName }).click();
  // The keys are the values of the page's data attribute, so they must be spelled as the page
  // spells them.
  for (const [name, amount] of Object.entries({ charged: chargedIqd, paid: paidIqd, outstanding: owedIqd })) {
    await expect(page.locator(`[data-ah-billing-total=${name}] dd`)).toHaveText(iqd(amount));
  }
});
