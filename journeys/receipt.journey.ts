// The receptionist prints the receipt of a payment. It names exact sums, and nothing else of the page is on the paper.
import { putPatient, putVisit } from "../platform/records-fixture.ts";
import { expect, openAs, test } from "./clinic.ts";
import { printed } from "./printed.ts";
import { patientWhoOwes } from "./records.ts";

// Follows one payment from the records to paper: money is written through the API, the
// receptionist opens the patient's finance page, and `printed` gives back the pages that would
// leave the printer. The two journeys share no state, and each makes a patient of its own. One
// checks the arithmetic and what is kept off the paper, the other how the layout breaks across
// pages. Both print only after the receipt's own print button is enabled, as printing sooner could
// catch an unfinished paper.
test("a payment's receipt is one small page with exact sums", async ({ page, clinic }) => {
  const { id, visitId } = await patientWhoOwes(clinic, "سارة علي");
  // Costs count in thousands of dinars: 1184.5 is 1,184,500, and with the 50 from `patientWhoOwes`
  // the invoice comes to 1,234,500.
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

  await openAs(page, "reception", `/app/finance?id=${id}`);
  const payment = page.getByRole("listitem").filter({ hasText: "٣٤٬٢٥٠" });
  await payment.getByRole("button", { name: "طباعة الإيصال" }).click();
  const receipt = page.getByRole("dialog", { name: "إيصال" });
  // Counted by the time of payment. By the order of recording this would be the first of two, with
  // only 34,250 paid so far.
  await expect(receipt.getByText("العملية 2 من 2")).toBeVisible();
  await expect(receipt.getByRole("button", { name: "طباعة الإيصال" })).toBeEnabled();

  const [paper, ...more] = await printed(page);
  expect(more).toEqual([]);
  expect(paper).toMatchObject({ widthMm: 148, heightMm: 210 });
  // Takes each sum in the order it stands on the paper. 1,000,250 + 34,250 = 1,034,500 is paid,
  // which leaves 200,000 of 1,234,500.
  const amounts = paper?.text.match(/[٠-٩٬]+ د\.ع/g);
  // In all, this payment, paid so far, and what is left.
  expect(amounts).toEqual(["١٬٢٣٤٬٥٠٠ د.ع", "٣٤٬٢٥٠ د.ع", "١٬٠٣٤٬٥٠٠ د.ع", "٢٠٠٬٠٠٠ د.ع"]);
  expect(paper?.text).not.toMatch(/طباعة|إغلاق|اقتصادي|المالية/);
});

test("with long names it is still one page, and where there is more the signature isn't cut in two", async ({
  page,
  clinic,
}) => {
  await clinic.ask("owner", "PATCH", "/rx-brand", {
    name: "Al-Nakhla Specialised Centre for Dentistry, Implants and Orthodontics",
    addressEn: "Mansour, 14 Ramadan Street, opposite the Central Bank, 3rd floor, Baghdad",
    ...{ phone: "+964 770 123 4567", email: "info@clinic.example", website: "https://clinic.example" },
  });
  const fullName = "Abdulrahman Mohammed Hussein Al-Khafaji Al-Baghdadi";
  const id = putPatient(clinic.platform, { fullName });
  const visitId = putVisit(clinic.platform, id);
  await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, {
    kind: "procedure",
    name: "Crown",
    cost: 50,
  });
  await clinic.ask("reception", "POST", `/patients/${id}/invoices/${visitId}/payments`, {
    ...{ kind: "payment", amountIqd: 50_000, method: "mixed", methodNote: "half by card", payer: fullName },
    ...{ recipient: "Zainab Kareem", paidAtISO: "2025-03-09T09:00:00Z" },
  });

  // Has to come before the page is opened, since an init script only runs in documents that load
  // after it.
  await page.addInitScript(() => localStorage.setItem("dc_lang", "en"));
  await openAs(page, "reception", `/app/finance?id=${id}`);
  await page.getByRole("button", { name: /^Payments/ }).click();
  await page.getByRole("button", { name: "Print receipt" }).click();
  const receipt = page.getByRole("dialog", { name: "Receipt" });
  await expect(receipt.getByRole("button", { name: "Print receipt" })).toBeEnabled();
  expect(await printed(page)).toHaveLength(1);

  // Moves the signature so far down that its last line has no place on the page.
  await receipt.getByRole("article").evaluate((paper) => {
    const { top } = paper.getBoundingClientRect();
    const { bottom } = (paper.querySelector("footer") as Element).getBoundingClientRect();
    // In CSS pixels, 96 to the inch: 199 mm are about 752. A footer that ends 600 below the
    // paper's top gets a margin of 752 - 600 + 12 = 164.
    const endOfPage = ((210 - 11) / 25.4) * 96;
    (paper.querySelector("header") as HTMLElement).style.marginBottom =
      `${endOfPage - (bottom - top) + 12}px`;
  });
  const [first, second] = await printed(page);
  // Once beside the entry.
  expect(first?.text.match(/Received by/g)).toHaveLength(1);
  // A signature that was cut would leave its upper lines here, with a second "Received by". It has
  // to move to the next page whole.
  expect(first?.text).not.toContain("Thank you");
  expect(second?.text).toContain("Thank you");
});
