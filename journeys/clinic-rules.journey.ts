// What the clinic sets for everybody: how teeth are numbered and how much discount needs no approval. And the queue of
// patients who forgot their username.
import { demoPatients } from "../platform/seed/patients.ts";
import { demoUsernameRequests } from "../platform/seed/portal.ts";
import { expect, keepSignedIn, openAs, test } from "./clinic.ts";
import { openByLink, tooth } from "./records.ts";
import { openSettings } from "./settings.ts";

/**
 * The same address is opened before and after the change, so both views are of one chart.
 */
const file = `/app/profiles?id=${demoPatients.mustafa.id}`;

test("the owner chooses Palmer, and charts number their teeth so, also from the device's copy", async ({
  page,
  clinic,
}) => {
  await openAs(page, "owner", file);
  await page.getByRole("tab", { name: "الفحص والتشخيص" }).click();
  await page.locator('[data-acc-section="sp:chart"]').getByRole("button", { name: "توسيع القسم" }).click();
  // Shows that the chart starts with FDI numbers; otherwise the Palmer label at the end would
  // prove no change.
  await expect(tooth(page, "48")).toBeVisible();
  await openSettings(page, "appearance");
  await page.getByRole("button", { name: "Palmer" }).click();
  await expect(page.getByRole("button", { name: "Palmer" })).toHaveAttribute("aria-pressed", "true");
  // The button can look pressed before the clinic has answered, so the test waits for this message
  // before it blocks the reading of the setting.
  await expect(page.getByText("تم الحفظ")).toBeVisible();

  // With "before" the request does not reach the clinic. The chart can then know about Palmer only
  // from what the device has kept.
  await clinic.rule({ method: "GET", path: "/api/staff/tooth-numbering", drop: "before" });
  // The teeth are still open there.
  await openByLink(page, file);
  // FDI 48 is tooth 8 of quadrant 4. Palmer writes the 8 with a corner for the quadrant, and the
  // label keeps the FDI number beside it.
  await expect(tooth(page, "8┐ (FDI 48)")).toBeVisible();
});

test("the receptionist may not choose the numbering, and resolves a request for a username", async ({
  page,
  clinic,
}) => {
  await keepSignedIn(page, "reception");
  await openSettings(page, "appearance");
  // The button can be pressed by a receptionist too. The refusal comes as a message, and FDI must
  // remain the chosen one.
  await page.getByRole("button", { name: "Palmer" }).click();
  await expect(page.getByText("هذا الإعداد لمالك العيادة.")).toBeVisible();
  await expect(page.getByRole("button", { name: "FDI" })).toHaveAttribute("aria-pressed", "true");

  await openSettings(page, "team");
  const requests = page.locator("[data-rr-row]");
  // Both requests must be listed first, so that the later count of 1 shows that one has gone.
  await expect(requests).toHaveCount(2);
  const { fatima } = demoUsernameRequests;
  const row = page.locator(`[data-rr-row="${fatima.id}"]`);
  await expect(row).toContainText(demoPatients.fatima.fullNameAr);
  await expect(row).toContainText("أمس");

  const resolving = { path: `/api/staff/username-requests/${fatima.id}/resolve` };
  // The clinic never gets this first attempt, so the page must report a failure and keep the row
  // for another press.
  await clinic.rule({ ...resolving, drop: "before" });
  await row.getByRole("button").click();
  await expect(page.getByText("تعذّر الإنهاء — أعد المحاولة")).toBeVisible();
  // Now the clinic does resolve the request and only the answer is lost. The page must end with
  // success without a further press.
  await clinic.rule({ ...resolving, drop: "after", times: 1 });
  await row.getByRole("button").click();
  await expect(page.getByText("تم إنهاء طلب الاستعادة")).toBeVisible();
  await expect(requests).toHaveCount(1);
  // Opened once more to see that the request does not come back into the list.
  await openSettings(page, "team");
  await expect(requests).toHaveCount(1);
});

test("the owner sets the discount cap in Arabic digits, though the answer gets lost", async ({
  page,
  clinic,
}) => {
  await keepSignedIn(page, "owner");
  await openSettings(page, "billing");
  const card = page.locator("[data-role=discount-cap-card]");
  // The value before the change, so that the 15% below is known to come from this test.
  await expect(card).toContainText("10%");
  await card.getByRole("button", { name: "تغيير" }).click();
  await clinic.rule({ method: "PUT", path: "/api/staff/billing-settings", drop: "after", times: 1 });
  // Arabic digits must reach the clinic as the number 15, which the last check compares.
  await card.getByRole("textbox").fill("١٥");
  await card.getByRole("button", { name: "حفظ" }).click();
  await expect(card).toContainText("15%");
  // The whole answer is compared: the cap is the new number and no longer counts as the default.
  expect(await clinic.ask("owner", "GET", "/billing-settings")).toEqual({
    discountCapPct: 15,
    isDefault: false,
  });
});
