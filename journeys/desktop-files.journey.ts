// In the desktop app a file goes into the folder that the person chooses.
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { readPdf } from "../platform/core/documents/documents-fixture.ts";
import { expect, keepSignedIn, test } from "./clinic.ts";
import { openInvoice, patientWhoOwes } from "./records.ts";

test("a file is saved in the chosen folder, and not at all when the chooser is closed", async ({
  page,
  clinic,
}, info) => {
  const folder = info.outputPath("disk");
  const host = await startDesktop(page, folder);
  const { id } = await patientWhoOwes(clinic, "سارة علي");
  await keepSignedIn(page, "dentist");
  const invoice = await openInvoice(page, id);
  const save = invoice.getByRole("button", { name: "PDF" });
  const title = "اختر مكان حفظ الملف";

  // `null` makes the double answer like a chooser that was closed without a choice.
  host.chosenFolder = null;
  await save.press("Enter");
  await expect.poll(() => host.chooserTitles).toEqual([title]);
  await expect(save).toBeEnabled();
  await expect(save).toBeFocused();
  // Read once the button is enabled again, when the attempt is over; earlier the folder would be
  // empty in any case.
  expect(await readdir(folder)).toEqual([]);

  host.chosenFolder = folder;
  await save.click();
  await expect.poll(() => readdir(folder)).toHaveLength(1);
  await expect(save).toBeEnabled();
  const [name = ""] = await readdir(folder);
  // The file is named after the number that the invoice shows, so the two are compared with each
  // other and not with a fixed number.
  expect(name).toBe(`Invoice ${await invoice.locator("[data-inv-number]").innerText()}.pdf`);
  const [text] = await readPdf(await readFile(join(folder, name)));
  expect(text).toContain("٥٠٬٠٠٠ إجراء حشوة 1");
  await expect(page.getByRole("alert")).toHaveCount(0);

  // This folder doesn't exist inside the chosen one, so writing fails after the choice was made.
  host.chosenFolder = join(folder, "unplugged");
  await save.click();
  await expect(page.getByRole("alert")).toHaveText("تعذّر حفظ الملف");
  // One title for each attempt: closed, saved and failed. An earlier choice is not reused.
  expect(host.chooserTitles).toEqual([title, title, title]);
});
