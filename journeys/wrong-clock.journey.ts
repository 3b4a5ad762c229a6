// The clock of a billing desk is an hour wrong. Payments have the clinic's time all the same, so that a receipt names no
// debt that has been paid.
import { expect, signIn, test } from "./clinic.ts";
import { cutNetwork, joinNetwork, SENT_BY, syncChip } from "./network.ts";
import { openBill, paid, patientWhoOwes, pay } from "./records.ts";

const MINUTE_MS = 60_000;

for (const [way, minutes] of [
  ["fast", 60],
  ["slow", -60],
] as const) {
  test(`a desk whose clock is ${way} prints right receipts, also of money taken without a network`, async ({
    page,
    context,
    clinic,
  }) => {
    // Moves the browser's clock alone; the test itself keeps the right time. The fast desk runs 60
    // * 60 000 = 3 600 000 ms ahead.
    await context.clock.install({ time: Date.now() + minutes * MINUTE_MS });
    const owing = await patientWhoOwes(clinic, "نور عادل");
    const invoices = `/patients/${owing.id}/invoices`;
    const payElsewhere = (amountIqd: number, paidAtISO?: string) =>
      clinic.ask("dentist", "POST", `${invoices}/${owing.visitId}/payments`, {
        ...{ kind: "payment", method: "cash", amountIqd, paidAtISO },
      });
    // Paid ten minutes ago by the right clock, so it has to come first. A payment stamped with the
    // slow desk's own time would fall before it, and one with the fast desk's time after the last
    // payment.
    await payElsewhere(5000, new Date(Date.now() - 10 * MINUTE_MS).toISOString());
    await signIn(page, "reception");
    await openBill(page, owing);
    await pay(page, 10_000);
    await expect(paid(page)).toHaveText("١٥٬٠٠٠ د.ع");
    // The app is opened again without a network.
    await cutNetwork(context);
    await page.reload();
    await expect(paid(page)).toHaveText("١٥٬٠٠٠ د.ع");
    await pay(page, 15_000);
    await expect(paid(page)).toHaveText("٣٠٬٠٠٠ د.ع");
    await joinNetwork(context);
    await expect(syncChip(page)).toBeHidden(SENT_BY);
    // 5000 + 10 000 + 15 000 + 20 000 = 50 000, with which the receipt has to call the bill
    // settled.
    await payElsewhere(20_000);

    const [invoice] = (await clinic.ask("reception", "GET", invoices)).invoices;
    // Newest first: the 20 000 from elsewhere, the 15 000 taken without a network, the 10 000. An
    // error of the desk's full hour would far exceed the two minutes allowed below.
    const [last, queued, direct] = invoice.payments;
    for (const { paidAtISO, createdAtISO } of [queued, direct]) {
      expect(Math.abs(Date.parse(paidAtISO) - Date.parse(createdAtISO))).toBeLessThan(2 * MINUTE_MS);
    }
    await page.reload();
    await page.getByRole("button", { name: /^الدفعات والإيصالات/ }).click();
    await page
      .locator(`[data-inv-payment-row="${last.id}"]`)
      .getByRole("button", { name: "طباعة الإيصال" })
      .click();
    const receipt = page.getByRole("dialog", { name: "إيصال" });
    await expect(receipt.getByText("العملية 4 من 4")).toBeVisible();
    await expect(receipt.getByText("الفاتورة مسدّدة بالكامل")).toBeVisible();
  });
}
