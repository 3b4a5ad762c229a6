// The receptionist prints the receipt of a payment. It names exact sums, and nothing else of the page is on the paper.
import { expect, signIn, test } from "./clinic.ts";
import { printed } from "./printed.ts";
import { patientWhoOwes } from "./records.ts";

test("a payment's receipt is one small page with exact sums", async ({ page, clinic }) => {
  const { id, visitId } = await patientWhoOwes(clinic, "سارة علي");
  await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, {
    kind: "procedure",
    name: "زرعة",
    cost: 1184.5,
  });
  const pay = (amountIqd: number, paidAtISO: string) =>
    clinic.ask("reception", "POST", `/patients/${id}/invoices/${visitId}/payments`, {
      ...{ kind: "payment", amountIqd, method: "card", methodNote: "", payer: "سارة علي", recipient: "زينب" },
      paidAtISO,
    });
  // Recorded later, but paid earlier.
  await pay(34_250, "2025-03-09T09:00:00Z");
  await pay(1_000_250, "2025-03-09T08:00:00Z");

  await signIn(page, "reception");
  await page.goto(`/app/finance?id=${id}`);
  const payment = page.getByRole("listitem").filter({ hasText: "٣٤٬٢٥٠" });
  await payment.getByRole("button", { name: "طباعة الإيصال" }).click();
  const receipt = page.getByRole("dialog", { name: "إيصال" });
  await expect(receipt.getByText("العملية 2 من 2")).toBeVisible();
  await expect(receipt.getByRole("button", { name: "طباعة الإيصال" })).toBeEnabled();

  const [paper, ...more] = await printed(page);
  expect(more).toEqual([]);
  expect(paper).toMatchObject({ widthMm: 148, heightMm: 210 });
  const amounts = paper?.text.match(/[٠-٩٬]+ د\.ع/g);
  // In all, this payment, paid so far, and what is left.
  expect(amounts).toEqual(["١٬٢٣٤٬٥٠٠ د.ع", "٣٤٬٢٥٠ د.ع", "١٬٠٣٤٬٥٠٠ د.ع", "٢٠٠٬٠٠٠ د.ع"]);
  expect(paper?.text).not.toMatch(/طباعة|إغلاق|اقتصادي|المالية/);
});
