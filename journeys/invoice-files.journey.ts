// The receptionist gives a patient the invoice as a file. It says what stands on the screen.
import { readFile } from "node:fs/promises";
import { readDocx, readPdf } from "../platform/core/documents/documents-fixture.ts";
import { expect, keepSignedIn, test } from "./clinic.ts";
import { openInvoice, patientWhoOwes } from "./records.ts";

test("an invoice is downloaded as a PDF and as a Word file", async ({ page, clinic }) => {
  const { id } = await patientWhoOwes(clinic, "سارة علي");
  await keepSignedIn(page, "reception");
  const sheet = await openInvoice(page, id);
  const number = await sheet.locator("[data-inv-number]").innerText();

  // Starts waiting before the press, as the download event could otherwise be missed. The path is
  // given once the file is complete, so its bytes can be read at once.
  async function download(name: string) {
    const begun = page.waitForEvent("download");
    await sheet.getByRole("button", { name }).click();
    const file = await begun;
    return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) };
  }
  const pdf = await download("PDF");
  expect(pdf.name).toBe(`Invoice ${number}.pdf`);
  // The outer list must have exactly one entry, while the inner match allows further lines. The
  // expected line holds the sum, the item and its count together, so they must stand in one row.
  expect(await readPdf(pdf.bytes)).toEqual([expect.arrayContaining([number, "٥٠٬٠٠٠ إجراء حشوة 1"])]);
  const word = await download("Word");
  expect(word.name).toBe(`Invoice ${number}.docx`);
  expect(readDocx(word.bytes)).toEqual(expect.arrayContaining([number, "سارة علي", "٥٠٬٠٠٠ د.ع"]));
});
