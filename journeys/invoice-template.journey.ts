// The clinic's owner starts from the reference, and from then on invoices as Word files have the clinic's own layout.
import { readFile } from "node:fs/promises";
import type { Page } from "@playwright/test";
import PizZip from "pizzip";
import { readDocx } from "../platform/core/documents/documents-fixture.ts";
import { DOCUMENT_TYPES } from "../platform/core/documents/send-document.ts";
import { expect, keepSignedIn, test } from "./clinic.ts";
import { openInvoice, patientWhoOwes } from "./records.ts";
import { openSettings } from "./settings.ts";

/**
 * The press is handed over as a function, so that waiting for the download begins before it.
 */
async function download(page: Page, press: () => Promise<void>) {
  const begun = page.waitForEvent("download");
  await press();
  const file = await begun;
  return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) };
}

/** As somebody does it in Word: other thanks, all else as it was. */
function withOwnWords(reference: Buffer): Buffer {
  // A Word file is a zip archive, and the text of its body is in word/document.xml. All other
  // parts are packed again unchanged.
  const zip = new PizZip(reference);
  const text = zip.file("word/document.xml")?.asText() ?? "";
  // Works as long as the words stand unbroken in the XML. If they aren't found, the text stays the
  // same, and the check for the new thanks fails later. The full stop after them isn't replaced,
  // so it is expected there.
  zip.file("word/document.xml", text.replace("شكراً لزيارتكم", "ابتسامتكم تهمّنا"));
  return zip.generate({ type: "nodebuffer" });
}

test("a clinic gets Word files of its invoices in its own layout, and in the usual one again", async ({
  page,
  clinic,
}) => {
  const { id } = await patientWhoOwes(clinic, "سارة علي");
  await keepSignedIn(page, "owner");
  await openSettings(page, "appearance");
  // Locators are looked up at each use, so these two still work after the settings have been left
  // and opened again.
  const card = page.locator("[data-invoice-template-card]");
  const status = card.getByRole("status");
  await expect(status).toHaveText("يُستخدم تصميم الفاتورة الافتراضي");
  const reference = await download(page, () =>
    card.getByRole("button", { name: "تنزيل النموذج المرجعي" }).click(),
  );
  expect(reference.name).toBe("invoice-template-reference.docx");

  const file = card.locator("[data-invoice-template-file]");
  const mimeType = DOCUMENT_TYPES.docx;
  // The name and type are those of a Word file, so it has to be the content that gets it refused.
  await file.setInputFiles({ name: "رسالة.docx", mimeType, buffer: Buffer.from("no Word file") });
  await expect(card.getByRole("alert")).toContainText("هذا الملف ليس قالباً صالحاً");
  // The same input takes the right file directly after the refused one.
  await file.setInputFiles({ name: "فاتورتنا.docx", mimeType, buffer: withOwnWords(reference.bytes) });
  await expect(status).toHaveText("ملفات Word بقالبك · فاتورتنا.docx");

  // Opens the invoice anew each time, as the test comes here from the settings too.
  async function invoiceAs(format: string) {
    const sheet = await openInvoice(page, id);
    return (await download(page, () => sheet.getByRole("button", { name: format }).click())).bytes;
  }
  const own = readDocx(await invoiceAs("Word"));
  expect(own).toEqual(expect.arrayContaining(["ابتسامتكم تهمّنا.", "سارة علي", "٥٠٬٠٠٠ د.ع"]));
  // A PDF has the usual layout, which is no fault of the template.
  await invoiceAs("PDF");
  // The button is enabled again once the download is through. A message about the template would
  // have had its chance to appear by then.
  await expect(page.locator("[data-inv-dl=pdf]")).toBeEnabled();
  await expect(page.getByText("تعذّر تطبيق قالب فواتيرك على هذه الفاتورة")).toBeHidden();

  // The settings are opened afresh, so the name of the template must have outlasted leaving them.
  await openSettings(page, "appearance");
  await expect(status).toHaveText("ملفات Word بقالبك · فاتورتنا.docx");
  await card.getByRole("button", { name: "إزالة" }).click();
  await expect(status).toHaveText("يُستخدم تصميم الفاتورة الافتراضي");
  // The usual thanks are back, which shows that removing the template changes the files and not
  // just the status on the card.
  expect(readDocx(await invoiceAs("Word"))).toContain("شكراً لزيارتكم.");
});
