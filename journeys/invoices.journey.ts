// The clinic's owner looks through the invoices, finds one, takes the money for it and prints it.
import type { Page } from "@playwright/test";
import { putItem, putPatient, putVisit } from "../platform/records-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";
import { printed } from "./printed.ts";
import { patientWhoOwes } from "./records.ts";

/**
 * The name must match in full, because Playwright otherwise takes a part of a name as a match too.
 */
const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const search = (page: Page) => page.getByRole("searchbox", { name: "ابحث عن مريض" });
const rows = (page: Page) => page.locator("[data-inv-row]");
const total = (page: Page) => page.locator("[data-inv-total]");

test("the owner takes the money for an invoice that they found by its number, and comes back to it from the patient", async ({
  page,
  clinic,
}) => {
  const { id } = await patientWhoOwes(clinic, "هدى سالم");
  const [{ invoiceNo }] = (await clinic.ask("owner", "GET", `/patients/${id}/invoices`)).invoices;
  await openAs(page, "owner", "/app/invoices");
  // The number is typed in Arabic digits and without separators, 1024 as "١٠٢٤", and the search
  // must find the invoice by it.
  await search(page).fill(Number(invoiceNo).toLocaleString("ar-IQ", { useGrouping: false }));
  await expect(rows(page)).toHaveCount(1);
  await expect(rows(page)).toHaveText(/هدى سالم.*غير مسدّدة/);

  await rows(page).click();
  const invoice = page.getByRole("dialog", { name: "فاتورة" });
  await invoice.getByRole("button", { name: "تسجيل دفعة" }).click();
  // No sum is typed, so the one that the form proposes must settle the whole invoice.
  await button(page, "حفظ الدفعة").click();
  await expect(invoice.locator("[data-inv-status]")).toHaveText("مسدّدة");
  // The list is right before it has been read again.
  const isChecked = Promise.withResolvers<void>();
  // Holds each new read of the list until the checks below are done. A status that is right by
  // then can't come from a fresh answer.
  await page.route(/\/api\/staff\/invoices\?/, async (route) => {
    await isChecked.promise;
    await route.fallback();
  });
  await invoice.getByRole("button", { name: "إغلاق" }).click();
  await expect(rows(page).locator("[data-inv-status]")).toHaveText("مسدّدة");
  // Closing the invoice gives the focus back to its row, so somebody on a keyboard goes on where
  // they were.
  await expect(rows(page)).toBeFocused();
  isChecked.resolve();

  await rows(page).click();
  await invoice.getByRole("button", { name: "فتح ملف المريض" }).click();
  await expect(page).toHaveURL(/\/app\/profiles/);
  // Going back must keep the search, which shows in the single row, as well as the focus on it.
  await page.goBack();
  await expect(rows(page)).toHaveCount(1);
  await expect(rows(page)).toBeFocused();
});

test("the total is that of all invoices, also of those beyond the list, and a late answer doesn't replace it", async ({
  page,
  clinic,
}) => {
  // The patient has a name in each script, because the test searches for her in Arabic first and
  // in Latin letters later.
  const id = putPatient(clinic.platform, { fullName: "Rana Odeh", fullNameAr: "رنا عودة" });
  // Three invoices more than the 200 that the list shows. Each is 40,250 dinars, and 203 of them
  // make 8,170,750, while the rows on the screen would add up to just 8,050,000.
  for (let count = 0; count < 203; count++) {
    putItem(clinic.platform, putVisit(clinic.platform, id), { cost: 40.25 });
  }
  await openAs(page, "owner", "/app/invoices");
  await search(page).fill("رنا");
  await expect(total(page)).toHaveText("٨٬١٧٠٬٧٥٠ د.ع");
  await expect(page.getByText("203 فواتير · مريض واحد")).toBeVisible();
  await expect(rows(page)).toHaveCount(200);
  await expect(page.getByText("هذه القائمة من أحدث 200 فاتورة فقط")).toBeVisible();

  const attention = page.getByRole("button", { name: "تحتاج انتباهك" });
  // Nothing has been paid, so the filter counts all 203 and leaves the numbers as they were. The
  // second press takes it off again.
  await expect(attention).toContainText("203");
  await attention.click();
  await expect(page.getByText("203 فواتير · مريض واحد")).toBeVisible();
  await expect(rows(page)).toHaveCount(200);
  await attention.click();

  // One answer is delayed by 1.5 seconds, so that the search for "Rana" is answered after the one
  // typed next.
  await clinic.rule({ path: "/api/staff/invoices", delayMs: 1500, times: 1 });
  const late = page.waitForResponse((answer) => answer.url().includes("q=Rana&"));
  const isAsked = page.waitForRequest((request) => request.url().includes("q=Rana&"));
  await search(page).fill("Rana");
  // The next words are typed once this search has gone out. Typed sooner, they could replace it
  // before it was sent, and no late answer would exist.
  await isAsked;
  await search(page).fill("لا أحد");
  await expect(page.getByText("لا يوجد مريض يطابق البحث.")).toBeVisible();
  // Waits until the late answer has arrived in full, so the check after it sees what the page made
  // of it.
  await (await late).finished();
  await expect(page.getByText("لا يوجد مريض يطابق البحث.")).toBeVisible();
});

test("an invoice with many lines is printed whole, in black and across the page, also from a phone in a dark theme", async ({
  page,
  clinic,
}) => {
  const id = putPatient(clinic.platform);
  const visitId = putVisit(clinic.platform, id);
  const names = Array.from({ length: 60 }, (_, place) => `Crown ${place + 1}`);
  // Sixty items at 40,250 dinars make the 2,415,000 that is expected on the last page.
  for (const name of names) putItem(clinic.platform, visitId, { name, cost: 40.25 });
  await page.setViewportSize({ width: 390, height: 844 });
  // Set before the app's own scripts run, so the page is dark from its first load.
  await page.addInitScript(() => localStorage.setItem("dc_palette", "onyx"));
  await openAs(page, "owner", "/app/invoices");
  await page.locator(`[data-inv-row="${visitId}"]`).click();
  const invoice = page.getByRole("dialog", { name: "فاتورة" });
  await expect(invoice.getByText("Crown 60")).toBeAttached();

  const pages = await printed(page);
  const text = pages.map((one) => one.text).join("\n");
  // The names must come in their order and once each, so no line may be lost or doubled where one
  // page ends and the next begins.
  expect(text.match(/Crown \d+/g)).toEqual(names);
  expect(pages.at(-1)?.text).toContain("٢٬٤١٥٬٠٠٠ د.ع");
  expect(text).not.toMatch(/تسجيل|طباعة|فتح ملف|العيادة/);

  // This switches the styles to those for paper but sends no beforeprint event, so the event is
  // dispatched by hand for what the app does on it.
  await page.emulateMedia({ media: "print" });
  await page.evaluate(() => dispatchEvent(new Event("beforeprint")));
  const sheet = invoice.locator("[data-paper-sheet]");
  // The sheet fills the 390 pixels of the window set above, with no margin left from the dialog.
  expect((await sheet.boundingBox())?.width).toBe(390);
  const inks = await sheet.evaluate((sheet) => {
    // Parts that aren't displayed have no rectangles and are left out, as their colour doesn't
    // reach the paper. What remains is brought down to the different colours, and black must be
    // the single one.
    const shown = [...sheet.querySelectorAll("*")].filter((part) => part.getClientRects().length > 0);
    return [...new Set(shown.map((part) => getComputedStyle(part).color))];
  });
  expect(inks).toEqual(["rgb(0, 0, 0)"]);
});
