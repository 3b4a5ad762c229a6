// The receptionist corrects an item on a visit's invoice and prints it, small and with the patient's whole account.
import { expect, openAs, test } from "./clinic.ts";
import { printed } from "./printed.ts";
import { patientWhoOwes } from "./records.ts";

const latin = (text: string) => text;
/**
 * Writes a number as the Arabic page does. Each digit is the place of its Arabic form in the
 * string, and the comma becomes the Arabic separator: "50,000" turns into "٥٠٬٠٠٠".
 */
const arabic = (text: string) =>
  text.replace(/\d/g, (digit) => "٠١٢٣٤٥٦٧٨٩".charAt(+digit)).replaceAll(",", "٬");

/**
 * What differs between the languages: the names of the buttons, how sums are written, and words
 * that must not get onto the paper, among them shortened sums such as "1M ".
 */
const TEXTS = {
  ar: {
    ...{ print: "طباعة الفاتورة", edit: "تعديل", amount: "المبلغ", save: "احفظ التعديلات", detailed: /A4/ },
    ...{ digits: arabic, sum: /[٠-٩٬]+ د\.ع/g, unprinted: /طباعة|إلغاء|اقتصادي|المالية|ألف|مليون/ },
  },
  en: {
    ...{ print: "Print invoice", edit: "Edit", amount: "Amount", save: "Save changes", detailed: /A4/ },
    ...{ digits: latin, sum: /[\d,]+ IQD/g, unprinted: /Print invoice|Cancel|Economy|Finance|\d[KM] / },
  },
};

for (const lang of ["ar", "en"] as const) {
  test(`an invoice has exact sums on one small page, and the account on a large one, in "${lang}"`, async ({
    page,
    clinic,
  }) => {
    const { print, edit, amount, save, detailed, digits, sum, unprinted } = TEXTS[lang];
    const { id, visitId } = await patientWhoOwes(clinic, "هدى سالم");
    // A cost is given in thousands of dinars, while the payment below is given in dinars.
    const implant = { kind: "procedure", name: "زرعة", cost: 1200 };
    await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, implant);
    const payment = { kind: "payment", amountIqd: 284_500, method: "cash", payer: "هدى سالم" };
    await clinic.ask("reception", "POST", `/patients/${id}/invoices/${visitId}/payments`, payment);

    // The script runs before the app's own at each load, so the app starts in this language. It
    // gets the language as an argument, because the function runs in the browser and can't see the
    // test's variables.
    await page.addInitScript((lang) => localStorage.setItem("dc_lang", lang), lang);
    await openAs(page, "reception", `/app/finance?id=${id}`);
    await page.locator("[data-inv-print-open]").click();
    const paper = page.locator("[data-invoice-overlay]");
    await paper.getByRole("button", { name: edit }).click();
    // The second box belongs to the implant, after the item that the patient already owed. 1234.5
    // thousand makes 1,234,500 dinars, with the half thousand showing whether sums are rounded.
    await paper.getByRole("textbox", { name: amount }).nth(1).fill("1234.5");
    await paper.getByRole("button", { name: save }).click();
    // Printing waits until the boxes are gone and the button is ready, or the paper could still
    // have the old sum.
    await expect(paper.getByRole("textbox")).toHaveCount(0);
    await expect(paper.getByRole("button", { name: print })).toBeEnabled();

    const [small, ...more] = await printed(page);
    // No further page may follow the first. Its size is that of A5, and the detailed one below has
    // that of A4.
    expect(more).toEqual([]);
    expect(small).toMatchObject({ widthMm: 148, heightMm: 210 });
    // Both items, their sum, then the payment, what is paid and what is left.
    const sums = ["50,000", "1,234,500", "1,284,500", "284,500", "284,500", "1,000,000"];
    // Both sides are sorted, since the order of text in a print needn't be the order on the page.
    // Repeated sums still count, so 284,500 has to be found twice.
    const inAnyOrder = (amounts: string[] = []) => amounts.map(digits).sort();
    // Takes the number off each sum, "1,234,500 IQD" giving "1,234,500". A text without sums gives
    // an empty list, and the comparison then fails.
    const sumsOf = (text = "") => inAnyOrder(text.match(sum)?.map((found) => found.split(" ")[0] ?? ""));
    expect(sumsOf(small?.text)).toEqual(inAnyOrder(sums));
    expect(small?.text).not.toMatch(unprinted);

    await paper.getByRole("button", { name: detailed }).click();
    const [large, ...others] = await printed(page);
    expect(others).toEqual([]);
    expect(large).toMatchObject({ widthMm: 210, heightMm: 297 });
    // The account adds these four to the six sums of the invoice, so ten are expected on the large
    // page. 1,284,500 less 284,500 leaves 1,000,000.
    const account = ["1,284,500", "1,284,500", "284,500", "1,000,000"];
    expect(sumsOf(large?.text)).toEqual(inAnyOrder([...sums, ...account]));
  });
}
