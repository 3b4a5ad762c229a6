// In the desktop app a file goes into the folder that the person chooses.
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { startDesktop } from "../doubles/desktop-host.ts";
import { expect, test } from "./clinic.ts";
import { openRecords, readAnswer } from "./records.ts";

test("a file is saved in the chosen folder, and not at all when the chooser is closed", async ({
  page,
}, info) => {
  const folder = info.outputPath("disk");
  const host = await startDesktop(page, folder);
  await openRecords(page, "dentist");
  const answer = await readAnswer(page, "listPatients");
  const save = page.getByRole("button", { name: "حفظ كملف" });

  host.chosenFolder = null;
  await save.press("Enter");
  await expect(page.getByText("أُلغي الحفظ، ولم يُحفظ شيء.")).toBeVisible();
  await expect(save).toBeFocused();
  expect(await readdir(folder)).toEqual([]);

  host.chosenFolder = folder;
  await save.click();
  const path = join(folder, "listPatients.json");
  await expect(page.getByText(`حُفظ الملف هنا: ${path}`)).toBeVisible();
  expect(await readFile(path, "utf8")).toBe(answer);
  expect(host.chooserTitles).toEqual(["حفظ الملف", "حفظ الملف"]);

  host.chosenFolder = join(folder, "unplugged");
  await save.click();
  await expect(page.getByRole("alert")).toHaveText("تعذّر حفظ الملف.");
});
