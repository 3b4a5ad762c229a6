// The reception takes money for a visit on the patient's chart, and gives some back.
import type { Page } from "@playwright/test";
import { expect, openAs, test } from "./clinic.ts";
import { paid, patientWhoOwes, payments } from "./records.ts";

test.use({ viewport: { width: 390, height: 844 }, hasTouch: true });

const button = (page: Page, name: string) => page.getByRole("button", { name, exact: true });
const fault = (page: Page) => page.locator("[data-inv-payment-error]");

/** What was paid, what is left, and the badge at the patient's name. */
async function isOwed(page: Page, paidSum: string, remaining: string): Promise<void> {
  // The same debt appears in several places. Checking them together shows that a payment updates
  // the badge too, not just the invoice.
  await expect(paid(page)).toHaveText(`${paidSum} د.ع`);
  await expect(page.locator("[data-inv-pay-cell=remaining] dd")).toHaveText(`${remaining} د.ع`);
  await expect(page.locator("[data-role=billing-balance-badge]")).toContainText(`${remaining} د.ع`);
}

test("a payment whose answer was lost is recorded once, and no more is given back than was paid", async ({
  page,
  clinic,
}) => {
  const { id, visitId } = await patientWhoOwes(clinic, "هدى سالم");
  const line = { kind: "procedure", name: "تنظيف", cost: 50 };
  await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, line);
  const path = `/api/staff/patients/${id}/invoices/${visitId}/payments`;
  await openAs(page, "reception", `/app/profiles?id=${id}&section=billing`);

  await button(page, "تسجيل دفعة").tap();
  // Arabic digits here and Latin ones in the refund below: the field has to take both.
  await page.getByLabel("المبلغ (دينار)").fill("٤٠");
  await button(page, "بطاقة").tap();
  // The clinic has stored it when it answers this.
  await clinic.rule({ method: "POST", path, status: 500, drop: "after", times: 2 });
  await button(page, "حفظ الدفعة").tap();
  // A typed 40 isn't booked as 40 dinars. The sum of 40,000 must be tapped, and that is what is
  // later counted as paid.
  await button(page, "٤٠٬٠٠٠ د.ع").tap();
  await expect(fault(page)).toBeVisible();
  await button(page, "حفظ الدفعة").tap();
  await expect(page.getByText("سُجّلت الدفعة.")).toBeVisible();
  // 40,000 paid and 60,000 left make 100,000. Had the repeated payment been stored twice, 80,000
  // would be paid and 20,000 left.
  await isOwed(page, "٤٠٬٠٠٠", "٦٠٬٠٠٠");
  // One pattern in the list means one payment in all. It also shows that the choice of card
  // survived the failed attempt.
  await expect(payments(page)).toHaveText([/دفعة \+٤٠٬٠٠٠ د\.ع.*بطاقة/]);

  // Counted beforehand, so that the refused refund can be shown to have sent nothing: the page
  // itself must stop it.
  const sent = (await clinic.requests(path)).length;
  await button(page, "استرداد").tap();
  // One dinar more than the 40,000 paid, the smallest whole sum that has to be refused.
  await page.getByLabel("المبلغ (دينار)").fill("40001");
  await button(page, "حفظ الاسترداد").tap();
  await expect(fault(page)).toHaveText("لا يمكن استرداد أكثر من المدفوع حتى الآن.");
  await expect(page.getByLabel("المبلغ (دينار)")).toBeFocused();
  expect(await clinic.requests(path)).toHaveLength(sent);
  await page.getByLabel("المبلغ (دينار)").fill("10000");
  await button(page, "حفظ الاسترداد").tap();
  // 10,000 given back lowers what was paid to 30,000 and raises the rest to 70,000, so the total
  // is still 100,000.
  await isOwed(page, "٣٠٬٠٠٠", "٧٠٬٠٠٠");
});
