// An invoice with many lines is printed on as many pages as it needs, and on nothing else.
import { expect, openAs, test } from "./clinic.ts";
import { printed } from "./printed.ts";
import { patientWhoOwes } from "./records.ts";

test("a long invoice names its columns on every page, is signed where its total stands, and has one line below each later page", async ({
  page,
  clinic,
}) => {
  // This long clinic name stands between the invoice number and the patient's name in no fixed
  // form: the pattern for later pages lets anything come there with .* and still needs all of it
  // on one line.
  const nameAr = "مركز النخلة التخصصي لزراعة وتقويم وتجميل الأسنان في الكرادة، فرع شارع 14 رمضان في المنصور";
  await clinic.ask("owner", "PATCH", "/rx-brand", { nameAr });
  const { id, visitId } = await patientWhoOwes(clinic, "سارة علي");
  // The names run from Crown 1 to Crown 45, each one different, so that a line that is lost,
  // printed twice or moved can be told from the others.
  const names = Array.from({ length: 45 }, (_, place) => `Crown ${place + 1}`);
  for (const name of names) {
    // The total expected below is 45 × 40,250 + 50,000 = 1,861,250. It rests on this cost, on the
    // count of names and on the visit that patientWhoOwes leaves behind, so a change to one of
    // them changes that figure.
    await clinic.ask("dentist", "POST", `/visits/${visitId}/mx`, { kind: "procedure", name, cost: 40.25 });
  }
  await openAs(page, "reception", `/app/finance?id=${id}`);
  const papers = page.getByRole("group", { name: "أوراق للطباعة" });
  await papers.getByRole("button", { name: "طباعة الفاتورة" }).click();
  const invoice = page.getByRole("dialog", { name: "فاتورة" });
  await expect(invoice.getByRole("button", { name: "طباعة الفاتورة" })).toBeEnabled();

  const pages = await printed(page);
  const text = pages.map((one) => one.text).join("\n");
  // The pages are joined in order, so this one comparison fails for a missing line, for a line
  // repeated across a page break and for a wrong order.
  expect(text.match(/Crown \d+/g)).toEqual(names);
  const withLines = pages.filter((one) => one.text.includes("Crown"));
  // With a single page of lines, the check for repeated columns would hold without proving
  // anything.
  expect(withLines.length).toBeGreaterThan(1);
  for (const one of withLines) expect(one.text).toContain("المبلغ");
  // The total and the signature are both looked for on the last page, so a signature pushed onto a
  // page of its own fails.
  expect(pages.at(-1)?.text).toContain("١٬٨٦١٬٢٥٠ د.ع");
  expect(pages.at(-1)?.text).toContain("زينب كريم");
  // The m flag lets ^ match at the start of any line of a page. The first page has no such line
  // and gives undefined; comparing the whole array also fixes the number of pages at three.
  const later = pages.map((one) => /^(\d \/ \d) · 000\d+ · .*سارة علي/m.exec(one.text)?.[1]);
  expect(later).toEqual([undefined, "2 / 3", "3 / 3"]);
});

test("the list of all invoices begins where there is room, is signed under its last rows, and says on each later page whose it is", async ({
  page,
  clinic,
}) => {
  const { id, visitId } = await patientWhoOwes(clinic, "سارة علي");
  const payment = { kind: "payment", amountIqd: 50_000, method: "cash" };
  await clinic.ask("dentist", "POST", `/patients/${id}/invoices/${visitId}/payments`, payment);
  // An init script runs before the page's own scripts on every load, so the language also holds
  // after each page.goto in the loop. It has to be added before openAs loads the first page.
  await page.addInitScript(() => localStorage.setItem("dc_lang", "en"));
  await openAs(page, "reception", "/app/reservations");
  // One visit exists already, and the count goes on from round to round: the loop adds 14 visits
  // to reach 15, then 5 to reach 20, then 43 to reach 63.
  let visits = 1;
  for (const { upTo, pageCount } of [
    { upTo: 15, pageCount: 1 },
    { upTo: 20, pageCount: 2 },
    { upTo: 63, pageCount: 3 },
  ]) {
    for (; visits < upTo; visits++) {
      await clinic.ask("dentist", "POST", `/patients/${id}/visits`, { visitType: "follow_up" });
    }
    await page.goto(`/app/finance?id=${id}`);
    const papers = page.getByRole("group", { name: "Papers to print" });
    await papers.getByRole("button", { name: "Print invoice" }).click();
    const invoice = page.getByRole("dialog", { name: "Invoice" });
    await invoice.getByRole("button", { name: "Detailed" }).click();
    await expect(invoice.getByRole("button", { name: "Print invoice" })).toBeEnabled();

    const pages = await printed(page);
    expect(pages).toHaveLength(pageCount);
    for (const { text } of pages) expect(text).toMatch(/Invoice no\..*Not yet invoiced/s);
    const later = pages.map(
      ({ text }) => /^Nakhla Dental Clinic · سارة علي · \d{6} · (.+)$/m.exec(text)?.[1],
    );
    // The slice cuts the list to the pages of this round: one page leaves [undefined], two leave
    // [undefined, "2 / 2"].
    expect(later).toEqual([undefined, `2 / ${pageCount}`, `3 / ${pageCount}`].slice(0, pageCount));
    // At least two rows must come before the account position and the signature on the last page,
    // so these never stand there without rows. The s flag lets .* run across line ends.
    expect(pages.at(-1)?.text).toMatch(/(Not yet invoiced.*){2}Account position.*Zainab Kareem/s);
  }
});
