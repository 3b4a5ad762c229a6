// The clinic's materials: what somebody changes while answers come late, and reports that two people decide at once.
import type { Page } from "@playwright/test";
import { demoStock } from "../platform/seed/rooms-and-stock.ts";
import { type Clinic, expect, openAs, type Person, test } from "./clinic.ts";
import { cutNetwork, isKept, joinNetwork, SENT_BY } from "./network.ts";

/**
 * Waits for a row, so that a test which slows or cuts the network afterwards does so with the list
 * already on the screen.
 */
async function openStock(page: Page, person: Person): Promise<void> {
  await openAs(page, person, "/app/inventory");
  await expect(page.locator("[data-inv-row]").first()).toBeVisible();
}

/**
 * Reads what the clinic has stored, as opposed to what a page shows.
 */
const stockOf = async (clinic: Clinic) => (await clinic.ask("reception", "GET", "/inventory")).items;

test("a name and the quantity after it are both stored, though answers come late", async ({
  page,
  clinic,
}) => {
  const { id } = demoStock.gloves;
  await openStock(page, "reception");
  // Set after the list has loaded, so the delay falls on what follows.
  await clinic.rule({ path: "/api/staff/inventory*", delayMs: 1000 });
  await page.getByRole("button", { name: "تعديل" }).click();
  const row = page.locator(`[data-inv-row="${id}"]`);
  await row.getByLabel("الاسم", { exact: true }).fill("Gloves, large");
  await page.keyboard.press("Tab");
  await page.keyboard.press("ControlOrMeta+a");
  // Three characters with half a second between them take about as long as one delayed answer. An
  // answer about the name can thus arrive in the middle of the typing, and must not replace the
  // half-typed quantity. The Arabic digits and decimal sign have to be stored as the number 2.5.
  await page.keyboard.type("٢٫٥", { delay: 500 });
  await page.getByRole("button", { name: "تم", exact: false }).click();
  await expect(row).toContainText("Gloves, large");
  await expect(row).toContainText("2.5");
  await expect
    .poll(() => stockOf(clinic))
    .toContainEqual(expect.objectContaining({ id, name: "Gloves, large", quantity: 2.5 }));
});

test("the second of two people who confirm one report is told, and units are deducted once", async ({
  page,
  browser,
  clinic,
}) => {
  const { id, quantity } = demoStock.gloves;
  // A context of its own keeps the owner's sign-in apart from reception's.
  const otherDesk = await (await browser.newContext({ baseURL: clinic.url })).newPage();
  await otherDesk.addInitScript(() => localStorage.setItem("dc_theme_seen", "1"));
  // Both lists are open before anybody confirms, so the second desk still shows the report as
  // pending when the first has dealt with it.
  await Promise.all([openStock(page, "reception"), openStock(otherDesk, "owner")]);
  for (const [desk, told] of [
    [page, `تم الخصم: 1 — المتبقي ${quantity - 1}`],
    [otherDesk, "تمت معالجته من قبل زميل"],
  ] as const) {
    const report = desk.locator("[data-inv-pending-row]", { hasText: demoStock.gloves.nameAr });
    await report.getByRole("button", { name: "تأكيد الخصم" }).click();
    await expect(desk.getByText(told)).toBeVisible();
    await expect(report).toHaveCount(0);
    // Both desks must end at one unit less. A second deduction would show two less at the other
    // desk.
    await expect(desk.locator(`[data-inv-row="${id}"]`)).toContainText(`${quantity - 1}`);
  }
  await otherDesk.context().close();
});

test("a quantity that was counted from an old one doesn't undo what a colleague has deducted meanwhile", async ({
  page,
  clinic,
}) => {
  const { id, quantity } = demoStock.gloves;
  await openStock(page, "reception");
  await page.getByRole("button", { name: "تعديل" }).click();
  const row = page.locator(`[data-inv-row="${id}"]`);
  // `fill` leaves the focus in the field. The Tab further down takes it away, after the
  // colleague's use has been confirmed behind the page's back.
  await row.getByLabel("الكمية").fill(`${quantity + 10}`);
  const { events } = await clinic.ask("owner", "GET", "/inventory/usage");
  const use = events.find((event: { itemId: string }) => event.itemId === id);
  await clinic.ask("owner", "PATCH", `/inventory/usage/${use.id}`, { action: "confirm" });
  await page.keyboard.press("Tab");
  // With a stock of 20 and a use of 1, say, 30 was typed and 19 are present. The typed number is
  // taken as a change of +10, so the button offers 19 + 10 = 29, and storing 30 would lose the
  // colleague's deduction.
  const present = quantity - use.units;
  await expect(row).toContainText(`أصبح العدد ${present} بعد أن كان ${quantity}`);
  await row.getByRole("button", { name: `${present} + 10 = ${present + 10}` }).click();
  await expect
    .poll(() => stockOf(clinic))
    .toContainEqual(expect.objectContaining({ id, quantity: present + 10 }));
});

test("a use that is reported without a network can be confirmed as soon as the clinic has it", async ({
  page,
  context,
}) => {
  await openStock(page, "reception");
  // The list has to be kept on the device before the network goes, since the form offline needs
  // the material to choose from.
  await isKept(page, "listInventoryItems");
  await cutNetwork(context);
  await page.getByRole("button", { name: "سجّل استخدامًا" }).click();
  await page.getByLabel("المادة *").selectOption(demoStock.masks.id);
  await page.getByLabel("العدد *").fill("٢");
  await page.getByRole("button", { name: "إرسال", exact: true }).click();
  const report = page.locator("[data-inv-pending-row]", { hasText: demoStock.masks.nameAr });
  await expect(report).toContainText("لم يُرسَل بعد");
  await joinNetwork(context);
  // The press waits with `SENT_BY`, because the report must first reach the clinic. Confirming it
  // then deducts the 2 that were typed as "٢".
  await report.getByRole("button", { name: "تأكيد الخصم" }).click(SENT_BY);
  await expect(page.getByText(`تم الخصم: 2 — المتبقي ${demoStock.masks.quantity - 2}`)).toBeVisible();
});
